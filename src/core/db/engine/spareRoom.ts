import { troubleOf } from "./DatabaseError";

/**
 * Room on the device that is kept for deleting: SQLite first writes down what it is about to change, so on a full phone
 * nothing could be deleted to make room.
 */
const fileName = "spare.room";
const size = 8 * 1024 * 1024;

/**
 * Copies of damaged collections stay only as long as there is room for them, in folders that begin so. What was put aside to
 * begin anew is no copy: it stays in any case.
 */
export const asidePrefix = "damaged.";
export const copyName = "collection.sqlite";

let isNeeded = false;
let keeping: Promise<void> | undefined;

/** Until somebody needs it; the next start keeps some again. */
export async function keepSpareRoom(): Promise<void> {
  if (isNeeded) return;
  keeping = setAside().catch(async (error) => {
    if (troubleOf(error) !== "full") throw error;
    await removeCopies();
    await setAside();
  });
  await keeping;
}

/** For what has to work on a full phone, too: then it is tried again there. */
export async function inSpareRoom<Result>(action: () => Promise<Result>): Promise<Result> {
  try {
    return await action();
  } catch (error) {
    if (troubleOf(error) !== "full") throw error;
    isNeeded = true;
    // To find out whether there is enough, it may just be taking the last room that there is.
    await keeping?.catch(() => {});
    const root = await navigator.storage.getDirectory();
    await root.removeEntry(fileName).catch(() => {});
    await removeCopies();
    return action();
  }
}

/** Unless it is there. Where it would be the last room that there is, study needs that more. */
async function setAside(): Promise<void> {
  const root = await navigator.storage.getDirectory();
  const handle = await root.getFileHandle(fileName, { create: true });
  if ((await handle.getFile()).size === size) return;
  let file: FileSystemWritableFileStream | undefined;
  try {
    file = await handle.createWritable();
    // Twice as much has to fit. What the browser says of its room is not what the phone has.
    await file.write(new Uint8Array(2 * size));
    await file.truncate(size);
    await file.close();
  } catch (error) {
    await file?.abort().catch(() => {});
    await root.removeEntry(fileName);
    throw error;
  }
}

async function removeCopies(): Promise<void> {
  const root = await navigator.storage.getDirectory();
  const names: string[] = [];
  for await (const name of root.keys()) if (name.startsWith(asidePrefix)) names.push(name);
  for (const name of names) {
    const folder = await root.getDirectoryHandle(name);
    const isCopy = await folder.getFileHandle(copyName).then(
      () => true,
      () => false,
    );
    if (isCopy) await root.removeEntry(name, { recursive: true });
  }
}
