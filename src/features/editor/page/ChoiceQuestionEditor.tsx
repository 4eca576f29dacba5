import { useRef } from "react";
import AddIcon from "~icons/material-symbols/add-rounded";
import CloseIcon from "~icons/material-symbols/close-rounded";
import DictationIcon from "~icons/material-symbols/speech-to-text-rounded";
import { noteLayout } from "../../../core/db/notetypes/noteLayout";
import { optionLetter } from "../../../core/text/choice";
import { classes } from "../../../core/ui/classes";
import { blockDoubleTap } from "../../../core/ui/doubleTap";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { showVoiceDictationSheet } from "../../dictation/showVoiceDictationSheet";
import { maxOptions, minOptions } from "../choiceOptions";
import { type FieldEditorHandle, FieldEditorItem } from "../richText/FieldEditorItem";
import { texts } from "../texts";
import { FieldCard } from "./FieldCard";
import { type CardPartProps, NoteField } from "./NoteField";
import { useChoiceOptions } from "./useChoiceOptions";

/** Edits a question, its options with the correct ones marked, and the explanation. */
export function ChoiceQuestionEditor({ state, onChange }: CardPartProps) {
  const { question = 0, explanation } = noteLayout(state.selectedNotetype!).positions;
  const isBuiltIn = state.selectedNotetype!.preventDeletion;
  return (
    <>
      <NoteField
        state={state}
        onChange={onChange}
        position={question}
        {...(isBuiltIn && { title: texts.question, hint: texts.questionHint })}
      />
      <OptionsCard state={state} onChange={onChange} />
      {explanation !== undefined && (
        <NoteField
          state={state}
          onChange={onChange}
          position={explanation}
          {...(isBuiltIn && { title: texts.explanation, hint: texts.explanationHint })}
        />
      )}
    </>
  );
}

function OptionsCard({ state, onChange }: CardPartProps) {
  const say = useText();
  const navigator = useNavigator();
  const { position, options, answer, write, add, toggle, remove } = useChoiceOptions({ state, onChange });
  const inputs = useRef<(FieldEditorHandle | null)[]>([]);
  /** React's keys of the rows, so that each option keeps its cursor when one above it is deleted. */
  const keys = useRef([...Array(maxOptions).keys()]);
  const dictate = async (index: number) => {
    const dictatedText = await showVoiceDictationSheet(navigator);
    if (dictatedText) inputs.current[index]?.insertSpeech(dictatedText);
  };
  return (
    <FieldCard title={say(texts.options)} note={say(texts.optionsHint)} position={position}>
      <ul className="mt-1.5 flex flex-col gap-1.5">
        {options.map((text, index) => {
          const label = optionLetter(index);
          const isCorrect = answer.includes(label);
          return (
            <li key={keys.current[index] ?? index} className="flex items-start">
              <FieldEditorItem
                ref={(handle) => {
                  inputs.current[index] = handle;
                }}
                // Keeps the hint on one line, so that the row does not jump when typing starts.
                className="min-w-0 flex-1 border-line/60 border-b py-2 [&_[data-empty]]:before:truncate"
                value={text}
                onChange={(typed) => write(index, typed)}
                onEnter={() => inputs.current[index + 1]?.focus()}
                enterKeyHint="next"
                field={state.selectedNotetype!.flds[position]!}
                label={say(texts.optionHint(label))}
                hint={say(texts.optionHint(label))}
              />
              {/* After the text, so that Tab leads from the question to the text of the first option. */}
              <button
                type="button"
                aria-pressed={isCorrect}
                aria-label={say(texts.markCorrect(label))}
                onPointerDown={(event) => event.preventDefault()}
                onClick={() => toggle(label)}
                className="-ml-1.5 order-first flex size-11 shrink-0 items-center justify-center"
              >
                <span
                  className={classes(
                    "flex size-7.5 items-center justify-center rounded-full border-2 font-bold text-sm transition-colors duration-200",
                    isCorrect ? "border-transparent bg-brand text-on-brand" : "border-line text-muted",
                  )}
                >
                  {label}
                </span>
              </button>
              <button
                type="button"
                aria-label={say(texts.speakOption(label))}
                // Keeps the cursor in its field.
                onPointerDown={(event) => event.preventDefault()}
                onClick={() => dictate(index)}
                className="-mr-1 flex h-11 w-10 shrink-0 items-center justify-center text-lg text-muted"
              >
                <DictationIcon />
              </button>
              {options.length > minOptions && (
                <button
                  type="button"
                  aria-label={say(texts.deleteOption(label))}
                  onPointerDown={(event) => event.preventDefault()}
                  onClick={({ currentTarget }) => {
                    // Otherwise, the focus would be lost with the option, and the keyboard would close.
                    if (currentTarget.parentElement!.contains(document.activeElement))
                      (inputs.current[index + 1] ?? inputs.current[index - 1])?.focus();
                    keys.current.push(...keys.current.splice(index, 1));
                    remove(index);
                    // The next one moves to its place.
                    blockDoubleTap();
                  }}
                  className="-mr-2 flex size-11 shrink-0 items-center justify-center text-muted"
                >
                  <CloseIcon />
                </button>
              )}
            </li>
          );
        })}
      </ul>
      {options.length < maxOptions && (
        <Button kind="quiet" icon={<AddIcon />} className="-ml-3 mt-1 px-3 text-brand" onClick={add}>
          {say(texts.addOption)}
        </Button>
      )}
    </FieldCard>
  );
}
