import { lazyComponent } from "../../../core/ui/lazyComponent";
import type { Navigator } from "../../../core/ui/navigator/Navigator";
import type { DailyCardItem } from "../../cards/DailyCardItem";

export interface AiExpansionStart {
  readonly item: DailyCardItem;
  /** The prompt that is selected at first. Defaults to the first one. */
  readonly promptKey?: string;
}

const AiCardExpansion = lazyComponent(async () => (await import("./AiCardExpansion")).AiCardExpansion);

/** Opens a sheet with all answers about a note, and a field for follow-up questions. */
export const showAiExpansion = (navigator: Navigator, start: AiExpansionStart) =>
  navigator.showSheet(() => (
    <div className="[&>div]:flex [&>div]:min-h-[80dvh] [&>div]:flex-col">
      <AiCardExpansion {...start} />
    </div>
  ));
