import { useRef, useState } from "react";
import AddIcon from "~icons/material-symbols/add-rounded";
import CloseIcon from "~icons/material-symbols/close-rounded";
import DictationIcon from "~icons/material-symbols/speech-to-text-rounded";
import { noteLayout } from "../../../core/db/notetypes/noteLayout";
import { optionLetter } from "../../../core/text/choice";
import { classes } from "../../../core/ui/classes";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { showVoiceDictationSheet } from "../../dictation/showVoiceDictationSheet";
import { withField } from "../CreateCardState";
import {
  lettersToKeep,
  maxOptions,
  minOptions,
  type OptionRows,
  readChoiceAnswer,
  readMarkedOptions,
  withOption,
  withoutOptions,
  writeOptions,
} from "../choiceOptions";
import { type FieldEditorHandle, FieldEditorItem } from "../richText/FieldEditorItem";
import { texts } from "../texts";
import { FieldCard } from "./FieldCard";
import { type CardPartProps, NoteField } from "./NoteField";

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
  const { selectedNotetype, fields } = state;
  const { options: position = 1, answer: answerPosition = 2 } = noteLayout(selectedNotetype!).positions;
  const optionsText = fields[position] ?? "";
  const answerText = fields[answerPosition] ?? "";
  // Kept in state, because the field's text does not contain empty rows.
  const [rows, setRows] = useState(() => readMarkedOptions(optionsText, answerText));
  const writtenText = useRef(optionsText);
  if (writtenText.current !== optionsText) {
    writtenText.current = optionsText;
    setRows(readMarkedOptions(optionsText, answerText));
  }
  const inputs = useRef<(FieldEditorHandle | null)[]>([]);
  const answer = readChoiceAnswer(rows, answerText);

  const change = (next: OptionRows, nextAnswer?: readonly string[]) => {
    const text = writeOptions(next);
    writtenText.current = text;
    setRows(next);
    onChange((now) => {
      const withOptions = withField(now, position, text);
      return nextAnswer ? withField(withOptions, answerPosition, nextAnswer.join()) : withOptions;
    });
  };
  const edit = (next: OptionRows) => {
    // Only for a stored answer: "cat" should not stay marked while the learner types "cat fish".
    const isStored = answerText === state.stored?.fields[answerPosition];
    change(next, isStored ? lettersToKeep(answerText, rows, next) : undefined);
  };
  const toggle = (label: string) => {
    const next = answer.includes(label) ? answer.filter((each) => each !== label) : [...answer, label].sort();
    onChange((now) => withField(now, answerPosition, next.join()));
  };
  const remove = (index: number) => {
    const remaining = withoutOptions({ rows, answer }, (_, at) => at === index);
    // An imported answer may name no option. Its text stays, unless its letter now means another option.
    const namesNone = answer.length === 0 && readChoiceAnswer(remaining.rows, answerText).length === 0;
    change(remaining.rows, namesNone ? undefined : remaining.answer);
  };
  const dictate = async (index: number) => {
    const dictatedText = await showVoiceDictationSheet(navigator);
    if (dictatedText) inputs.current[index]?.insertSpeech(dictatedText);
  };
  return (
    <FieldCard title={say(texts.options)} note={say(texts.optionsHint)} position={position}>
      <ul className="mt-1.5 flex flex-col gap-1.5">
        {rows.texts.map((text, index) => {
          const label = optionLetter(index);
          const isCorrect = answer.includes(label);
          return (
            <li key={index} className="flex items-start">
              <FieldEditorItem
                ref={(handle) => {
                  inputs.current[index] = handle;
                }}
                // Keeps the hint on one line, so that the row does not jump when typing starts.
                className="min-w-0 flex-1 border-line/60 border-b py-2 [&_[data-empty]]:before:truncate"
                value={text}
                onChange={(typed) => edit(withOption(rows, index, typed))}
                onEnter={() => inputs.current[index + 1]?.focus()}
                enterKeyHint="next"
                field={selectedNotetype!.flds[position]!}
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
              {rows.texts.length > minOptions && (
                <button
                  type="button"
                  aria-label={say(texts.deleteOption(label))}
                  onClick={() => remove(index)}
                  className="-mr-2 flex size-11 shrink-0 items-center justify-center text-muted"
                >
                  <CloseIcon />
                </button>
              )}
            </li>
          );
        })}
      </ul>
      {rows.texts.length < maxOptions && (
        <Button
          kind="quiet"
          icon={<AddIcon />}
          className="-ml-3 mt-1 px-3 text-brand"
          onClick={() => edit({ ...rows, texts: [...rows.texts, ""] })}
        >
          {say(texts.addOption)}
        </Button>
      )}
    </FieldCard>
  );
}
