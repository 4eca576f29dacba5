import type { NoteId, NotetypeId } from "../../../core/db/ids";
import { pageKey } from "../../../core/ui/navigator/Navigator";
import type { NewAiPrompt } from "./AiPromptRepository";

/** Lists all prompts, or those of one note type. */
export const aiPromptListPage = pageKey<{ notetypeId?: NotetypeId; noteId?: NoteId }>("aiPromptList");

/** Creates or edits a prompt. Returns the saved one. */
export const aiPromptEditorPage = pageKey<{ prompt: NewAiPrompt }, NewAiPrompt>("aiPromptEditor");

/** Suggests prompts for a note type, to try on a note. Returns whether any were saved. */
export const aiPromptAssistantPage = pageKey<{ notetypeId: NotetypeId; noteId?: NoteId }, boolean>(
  "aiPromptAssistant",
);
