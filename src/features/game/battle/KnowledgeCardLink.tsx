import MoreIcon from "~icons/material-symbols/chevron-right-rounded";
import KnowledgeIcon from "~icons/material-symbols/lightbulb-rounded";
import type { GameRoundQuestion } from "../../../core/net/contract/game";
import { useText } from "../../../core/ui/useText";
import { texts } from "../texts";
import type { GameBattle } from "./GameBattle";

export function KnowledgeCardLink({ question, battle }: { question: GameRoundQuestion; battle: GameBattle }) {
  const say = useText();
  return (
    <button
      type="button"
      onClick={() => battle.explain({ question })}
      className="flex min-h-11 flex-wrap items-center justify-center gap-x-1.5 font-bold text-sm"
    >
      <KnowledgeIcon className="not-when-narrow text-amber text-lg" />
      {say(texts.knowledgeCard)}
      <span className="flex items-center font-semibold text-brand">
        {say(texts.viewPoint)}
        <MoreIcon className="shrink-0 text-lg" />
      </span>
    </button>
  );
}
