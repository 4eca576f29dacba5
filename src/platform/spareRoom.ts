/**
 * Room on the device that is kept for deleting: SQLite first writes down what it is about to change, so on a full phone
 * nothing could be deleted to make room.
 */
const fileName = "spare.room";
const size = 8 * 1024 * 1024;

let isNeeded = false;
let keeping: Promise<void> | undefined;

/** Until it is given up; the next start keeps some again. */
export async function keepSpareRoom(): Promise<void> {
  if (isNeeded) return;
  keeping = setAside();
  await keeping;
}

export async function giveUpSpareRoom(): Promise<void> {
  isNeeded = true;
  // To find out whether there is enough, it may just be taking the last room that there is.
  await keeping?.catch(() => {});
  const root = await navigator.storage.getDirectory();
  await root.removeEntry(fileName).catch(() => {});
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
