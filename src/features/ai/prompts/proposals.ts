import type { DatabaseTransaction } from "../../../core/db/engine/AppDatabase";
import type { NotetypeId } from "../../../core/db/ids";
import { AiPromptRepository, blankPrompt, type NewAiPrompt } from "./AiPromptRepository";
import { keepSuggestion, type PromptSuggestion } from "./suggestedPrompts";

/** A suggested prompt that the learner can change, try or deselect. */
export interface Proposal extends PromptSuggestion {
  /** The original name, under which its answers are stored. */
  readonly formerName: string;
  readonly isSelected: boolean;
  /** The prompt as the editor has stored it. `undefined` if it was not edited. */
  readonly savedPrompt?: NewAiPrompt;
}

export const toProposal = (suggestion: PromptSuggestion): Proposal => ({
  ...suggestion,
  formerName: suggestion.name,
  isSelected: true,
});

interface ProposalsToSave {
  readonly notetypeId: NotetypeId;
  readonly proposals: readonly Proposal[];
  readonly now: number;
}

/** Saves suggested prompts as the learner's own, after the existing ones. Deletes all older suggestions. */
export async function saveProposals(
  transaction: DatabaseTransaction,
  { notetypeId, proposals, now }: ProposalsToSave,
) {
  const targetId = `${notetypeId}`;
  const storedPrompts = await AiPromptRepository.getPrompts(transaction, { scopeType: "notetype", targetId });
  for (const prompt of storedPrompts)
    if (prompt.isSuggested) await AiPromptRepository.deletePrompt(transaction, prompt);
  for (const [place, { name, promptTemplate, type, tone, formerName, savedPrompt }] of proposals.entries()) {
    const newPrompt = {
      ...blankPrompt,
      id: `p_${now * 1000}_${place}`,
      targetId,
      showPosition: "both",
      type,
      tone,
    };
    const prompt = { ...(savedPrompt ?? newPrompt), name, promptTemplate, sortOrder: undefined };
    await keepSuggestion(transaction, { prompt, notetypeId, formerName, now });
  }
}
