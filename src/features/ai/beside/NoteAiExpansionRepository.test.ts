import { expect, it } from "vitest";
import type { NoteId } from "../../../core/db/ids";
import { openTestCollection } from "../../../core/db/setup/openTestCollection";
import { addTestCards } from "../../schedule/addTestCards";
import { AiPromptRepository, blankPrompt } from "../prompts/AiPromptRepository";
import { NoteAiExpansionRepository } from "./NoteAiExpansionRepository";

it("returns answers to suggested prompts, and none to prompts that the learner has deleted", async () => {
  const database = await openTestCollection();
  await addTestCards(database, [{}]);
  const noteId = 1 as NoteId;
  await database.runInDatabaseTransaction(async (transaction) => {
    for (const id of ["1", "2"])
      await AiPromptRepository.savePrompt(transaction, { ...blankPrompt, id, targetId: "other", now: 0 });
    for (const promptId of ["1", "2", "draft_Explain"])
      await NoteAiExpansionRepository.saveExpansion(transaction, {
        noteId,
        promptId,
        promptName: "",
        tone: "",
        content: "paid for",
        now: 0,
      });
    await AiPromptRepository.deletePrompt(transaction, { id: "2" });
  });
  const answers = await NoteAiExpansionRepository.getExpansionsForNote(database, noteId);
  expect([...answers.keys()].sort()).toEqual(["1", "draft_Explain"]);
});
