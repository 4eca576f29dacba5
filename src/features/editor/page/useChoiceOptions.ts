import { useRef, useState } from "react";
import { noteLayout } from "../../../core/db/notetypes/noteLayout";
import { withField } from "../CreateCardState";
import {
  lettersToKeep,
  type OptionRows,
  readChoiceAnswer,
  readMarkedOptions,
  withOption,
  withoutOptions,
  writeOptions,
} from "../choiceOptions";
import type { CardPartProps } from "./NoteField";

/** Edits the options of a choice question, and which of them are correct. */
export function useChoiceOptions({ state, onChange }: CardPartProps) {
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
  return {
    /** The field that contains the options. */
    position,
    /** The text of each option. */
    options: rows.texts,
    /** The letters of the correct options. */
    answer,
    write: (index: number, text: string) => edit(withOption(rows, index, text)),
    add: () => edit({ ...rows, texts: [...rows.texts, ""] }),
    toggle(label: string) {
      const next = answer.includes(label)
        ? answer.filter((each) => each !== label)
        : [...answer, label].sort();
      onChange((now) => withField(now, answerPosition, next.join()));
    },
    remove(index: number) {
      const remaining = withoutOptions({ rows, answer }, (_, at) => at === index);
      // An imported answer may name no option. Its text stays, unless its letter now means another option.
      const namesNone = answer.length === 0 && readChoiceAnswer(remaining.rows, answerText).length === 0;
      change(remaining.rows, namesNone ? undefined : remaining.answer);
    },
  };
}
