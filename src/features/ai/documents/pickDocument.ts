import { documentExtensions, maxDocumentSize } from "../../../core/net/contract/documents";
import { atom } from "../../../core/state/atom";
import { AppToast } from "../../../core/ui/AppToast";
import { pickFile } from "../../../platform/pickFile";
import { readyForAi } from "../readyForAi";
import { sendDocument } from "./readDocument";
import { texts } from "./texts";

/** Lets the learner pick a document and uploads it. Files that the server would refuse are not uploaded. */
export const pickDocument = atom(null, async (_get, set) => {
  if (!(await set(readyForAi, texts.needsLogin))) return;
  const file = await pickFile();
  if (!file) return;
  const fileExtension = file.name.split(".").at(-1)?.toLowerCase();
  if (!documentExtensions.some((extension) => extension === fileExtension)) AppToast.error(texts.unknownKind);
  else if (file.size > maxDocumentSize) AppToast.error(texts.tooLarge);
  else await set(sendDocument, file);
});
