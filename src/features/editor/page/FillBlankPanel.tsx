import "../../render/view/native/cardText.css";
import type { EditorView } from "prosemirror-view";
import {
  type ComponentProps,
  type Ref,
  useCallback,
  useEffect,
  useImperativeHandle,
  useRef,
  useState,
} from "react";
import EditIcon from "~icons/material-symbols/edit-outline-rounded";
import EyeIcon from "~icons/material-symbols/visibility-outline-rounded";
import { useText } from "../../../core/ui/useText";
import { Chip } from "../../../core/ui/widgets/Chip";
import { WordChipView } from "../../../core/ui/widgets/WordChipView";
import { deviceHaptics } from "../../../platform/Haptics";
import { changeBlank, type FieldWord, findWords } from "../richText/blanks";
import { texts } from "../texts";

export interface FillBlankPanelHandle {
  /** Shows the words of this editor's text. Call it after each change. */
  show(view: EditorView): void;
}

/** Debounces the update of the words while the learner types. */
const debounceMs = 150;

/** Shows the words of a text. Sliding over them turns them into blanks. */
export function FillBlankPanel({ ref }: { ref: Ref<FillBlankPanelHandle> }) {
  const say = useText();
  const view = useRef<EditorView>(undefined);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const [words, setWords] = useState<readonly FieldWord[]>([]);
  const [isPreview, setPreview] = useState(false);
  const count = new Set(words.map((word) => word.blank)).size - (words.some(isPlain) ? 1 : 0);
  const updateWords = useCallback(() => setWords(view.current ? findWords(view.current.state.doc) : []), []);

  // Without dependencies that change, because the editor above calls `show` before a new handle would be set.
  useImperativeHandle(
    ref,
    () => ({
      show(editor) {
        const isFirst = view.current !== editor;
        view.current = editor;
        clearTimeout(timer.current);
        timer.current = setTimeout(updateWords, isFirst ? 0 : debounceMs);
      },
    }),
    [updateWords],
  );
  useEffect(() => () => clearTimeout(timer.current), []);
  if (words.every((word) => word.text.trim() === "")) return null;

  const changeWords: ComponentProps<typeof WordChipView>["onStroke"] = ({ first, last, isPicked }) => {
    if (!view.current) return;
    const { state, dispatch } = view.current;
    // The text may be newer than the words on the screen.
    const currentWords = findWords(state.doc);
    const [start, end] = [currentWords[first], currentWords[last]];
    if (!start || !end || start.text !== words[first]?.text) return;
    dispatch(changeBlank(state, { from: start.from, to: end.to }, isPicked));
    clearTimeout(timer.current);
    updateWords();
  };

  const Icon = isPreview ? EditIcon : EyeIcon;
  return (
    <section className="mt-3 border-line/60 border-t pt-3">
      <h3 className="mb-2 flex flex-wrap items-center gap-x-2 font-bold text-sm">
        {say(texts.fillBlanks)}
        <Chip tone={count > 0 ? "brand" : "neutral"}>
          {say(count > 0 ? texts.blanks(count) : texts.slideToSelect)}
        </Chip>
        <button
          type="button"
          onClick={() => {
            deviceHaptics.lightImpact();
            setPreview(!isPreview);
          }}
          aria-label={say(isPreview ? texts.selectWords : texts.previewBlanks)}
          className="-my-1 -mr-2 ml-auto flex size-11 items-center justify-center text-brand text-xl"
        >
          <Icon />
        </button>
      </h3>
      <div className="-mx-1 max-h-45 overflow-y-auto overscroll-contain p-1">
        {isPreview ? (
          <BlankPreview words={words} onTap={() => setPreview(false)} />
        ) : (
          <WordChipView
            label={say(texts.fillBlanks)}
            tokens={words}
            picked={words.map((word) => word.blank)}
            onStroke={changeWords}
          />
        )}
      </div>
    </section>
  );
}

const isPlain = (word: FieldWord) => word.blank === undefined;

/** Shows the text with its blanks, as on the card. */
function BlankPreview({ words, onTap }: { words: readonly FieldWord[]; onTap: () => void }) {
  return (
    <button
      type="button"
      onClick={onTap}
      className="block w-full whitespace-pre-wrap text-left text-sm leading-7"
    >
      {words.map((word, index) => {
        if (isPlain(word)) return word.text;
        const isStart = words[index - 1]?.blank !== word.blank;
        return (
          isStart && (
            <span key={word.from} className="card-blank">
              ···
            </span>
          )
        );
      })}
    </button>
  );
}
