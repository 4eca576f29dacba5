import type { NoteId, NotetypeId } from "../../../core/db/ids";
import { pageKey } from "../../../core/ui/navigator/Navigator";
import type { NewAiPrompt } from "./AiPromptRepository";

/** All prompts, or those of one note type. */
export const aiPromptListPage = pageKey<{ notetypeId?: NotetypeId; noteId?: NoteId }>("aiPromptList");

/** Edits a prompt, or writes a new one. Gives back the saved one. */
export const aiPromptEditorPage = pageKey<{ prompt: NewAiPrompt }, NewAiPrompt>("aiPromptEditor");

/** Has prompts proposed for a note type, and tries them on a note of it. True when some were saved. */
export const aiPromptAssistantPage = pageKey<{ notetypeId: NotetypeId; noteId?: NoteId }, boolean>(
  "aiPromptAssistant",
);
