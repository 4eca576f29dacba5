import { useState } from "react";
import CheckIcon from "~icons/material-symbols/check-rounded";
import { joinSelectedRanges, splitTextTokens } from "../../core/text/wordTokens";
import type { Navigator } from "../../core/ui/navigator/Navigator";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { Chip } from "../../core/ui/widgets/Chip";
import { Sheet } from "../../core/ui/widgets/Sheet";
import { WordChipView } from "../../core/ui/widgets/WordChipView";
import { deviceHaptics } from "../../platform/Haptics";
import { texts } from "./texts";

/** Lets the learner pick words from a text. Returns `undefined` if they close the sheet. */
export function showWordSplitSheet(navigator: Navigator, text: string): Promise<string | undefined> {
  return navigator.showSheet<string>((close) => <WordSplitSheet text={text} onDone={close} />);
}

function WordSplitSheet({ text, onDone }: { text: string; onDone: (picked: string) => void }) {
  const say = useText();
  const [tokens] = useState(() => splitTextTokens(text));
  const [picked, setPicked] = useState<ReadonlySet<number>>(new Set());
  const all = tokens.map((_, index) => index);
  // Spaces can be picked together with words, but do not count.
  const words = all.filter((index) => tokens[index]?.text.trim());
  const pickedCount = words.filter((index) => picked.has(index)).length;
  const pickAll = (indices: readonly number[]) => {
    deviceHaptics.lightImpact();
    setPicked(new Set(indices));
  };
  const tools = [
    { label: texts.selectAll, pick: () => all },
    { label: texts.invert, pick: () => all.filter((index) => !picked.has(index)) },
    { label: texts.clear, pick: () => [] },
  ];
  return (
    <Sheet
      title={say(texts.wordSplit)}
      footer={
        <Button
          wide
          icon={<CheckIcon />}
          disabled={pickedCount === 0}
          onClick={() => onDone(joinSelectedRanges(text, pickedRanges(tokens, picked)))}
        >
          {say(texts.done(pickedCount))}
        </Button>
      }
    >
      <div className="mb-2 flex flex-wrap items-center justify-end gap-1">
        <span className="flex-1">
          <Chip tone={pickedCount > 0 ? "brand" : "neutral"}>
            {say(texts.selectedWords(pickedCount, words.length))}
          </Chip>
        </span>
        {tools.map(({ label, pick }) => (
          <Button key={label.en} kind="quiet" className="px-3" onClick={() => pickAll(pick())}>
            {say(label)}
          </Button>
        ))}
      </div>
      <div className="-mx-1 max-h-[50dvh] overflow-y-auto overscroll-y-contain px-1 py-1">
        <WordChipView
          label={say(texts.wordSplitHint)}
          tokens={tokens}
          picked={tokens.map((_, index) => (picked.has(index) ? 1 : undefined))}
          onStroke={({ first, last, isPicked }) =>
            setPicked(
              new Set(all.filter((index) => (index < first || index > last ? picked.has(index) : isPicked))),
            )
          }
        />
      </div>
    </Sheet>
  );
}

/** Joins adjacent picked words to one range, with the text between them. */
function pickedRanges(tokens: ReturnType<typeof splitTextTokens>, picked: ReadonlySet<number>) {
  const ranges: { start: number; end: number }[] = [];
  for (const [index, { start, end }] of tokens.entries()) {
    const last = ranges.at(-1);
    if (!picked.has(index)) continue;
    if (last && picked.has(index - 1)) last.end = end;
    else ranges.push({ start, end });
  }
  return ranges;
}
