import type { DatabaseTransaction } from "../../../core/db/engine/AppDatabase";
import type { NotetypeId } from "../../../core/db/ids";
import { AiPromptRepository, blankPrompt, type NewAiPrompt } from "./AiPromptRepository";
import { keepSuggestion, type PromptSuggestion } from "./suggestedPrompts";

/** What the learner may still change, try or leave out. */
export interface Proposal extends PromptSuggestion {
  /** What it was called when it came. */
  readonly formerName: string;
  readonly isSelected: boolean;
  /** Set once it was adjusted: it is stored since then. */
  readonly stored?: NewAiPrompt;
}

export const toProposal = (suggestion: PromptSuggestion): Proposal => ({
  ...suggestion,
  formerName: suggestion.name,
  isSelected: true,
});

interface SavedProposals {
  readonly notetypeId: NotetypeId;
  readonly proposals: readonly Proposal[];
  readonly now: number;
}

/** Makes proposals the learner's own, behind those that they have. What was proposed before and never taken goes. */
export async function saveProposals(
  transaction: DatabaseTransaction,
  { notetypeId, proposals, now }: SavedProposals,
) {
  const targetId = `${notetypeId}`;
  const before = await AiPromptRepository.getPrompts(transaction, { scopeType: "notetype", targetId });
  for (const prompt of before)
    if (prompt.isSuggested) await AiPromptRepository.deletePrompt(transaction, prompt);
  for (const [place, { name, promptTemplate, type, tone, formerName, stored }] of proposals.entries()) {
    const fresh = {
      ...blankPrompt,
      id: `p_${now * 1000}_${place}`,
      targetId,
      showPosition: "both",
      type,
      tone,
    };
    const prompt = { ...(stored ?? fresh), name, promptTemplate, sortOrder: undefined };
    await keepSuggestion(transaction, { prompt, notetypeId, formerName, now });
  }
}
