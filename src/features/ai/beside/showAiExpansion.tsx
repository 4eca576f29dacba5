import { fetched } from "../../../core/ui/fetched";
import type { Navigator } from "../../../core/ui/navigator/Navigator";
import type { DailyCardItem } from "../../cards/DailyCardItem";

export interface AiExpansionStart {
  readonly item: DailyCardItem;
  /** The prompt that is shown first. */
  readonly promptKey?: string;
}

const AiCardExpansion = fetched(async () => (await import("./AiCardExpansion")).AiCardExpansion);

/** Everything that an AI has said about a note, with room to ask on. */
export const showAiExpansion = (navigator: Navigator, start: AiExpansionStart) =>
  navigator.showSheet(() => (
    <div className="[&>div]:flex [&>div]:min-h-[80dvh] [&>div]:flex-col">
      <AiCardExpansion {...start} />
    </div>
  ));
