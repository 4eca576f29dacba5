import { type FormEvent, useState } from "react";
import AddIcon from "~icons/material-symbols/add-rounded";
import CloseIcon from "~icons/material-symbols/close-rounded";
import { tagFrom } from "../../../core/db/tags";
import { commonTexts } from "../../../core/ui/commonTexts";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { DialogBox } from "../../../core/ui/widgets/DialogBox";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { SegmentedSwitch } from "../../../core/ui/widgets/SegmentedSwitch";
import { TextField } from "../../../core/ui/widgets/TextField";
import { texts } from "./texts";

export interface TagChoice {
  readonly tags: readonly string[];
  /** Whether the tags are added to those of each note. Otherwise they replace them. */
  readonly isAddMode: boolean;
}

/** Asks for the tags of the selected notes. */
export function BatchTagDialog({ onAnswer }: { onAnswer: (choice?: TagChoice) => void }) {
  const say = useText();
  const [mode, setMode] = useState<"add" | "replace">("add");
  const [tags, setTags] = useState<readonly string[]>([]);
  const [typedText, setTypedText] = useState("");
  const typedTag = tagFrom(typedText);
  const allTags = [...new Set(typedTag ? [...tags, typedTag] : tags)];
  const add = (event: FormEvent) => {
    event.preventDefault();
    setTags(allTags);
    setTypedText("");
  };
  return (
    <DialogBox
      title={say(texts.batchTags)}
      actions={
        <>
          <Button kind="quiet" onClick={() => onAnswer()}>
            {say(commonTexts.cancel)}
          </Button>
          <Button
            disabled={allTags.length === 0}
            onClick={() => onAnswer({ tags: allTags, isAddMode: mode === "add" })}
          >
            {say(commonTexts.confirm)}
          </Button>
        </>
      }
    >
      <SegmentedSwitch
        label={say(texts.tagMode)}
        options={[
          { value: "add", label: say(texts.appendTags) },
          { value: "replace", label: say(texts.replaceTags) },
        ]}
        value={mode}
        onChange={setMode}
      />
      <form onSubmit={add} className="mt-3 flex items-center gap-1 *:first:flex-1">
        <TextField
          aria-label={say(texts.enterTag)}
          placeholder={say(texts.enterTag)}
          value={typedText}
          onChange={setTypedText}
        />
        <IconButton type="submit" icon={<AddIcon />} label={say(texts.addTag)} className="text-brand" />
      </form>
      {typedTag !== typedText.trim() && (
        <p className="mt-1.5 px-1 text-muted text-sm">{say(texts.tagBecomes(typedTag))}</p>
      )}
      {tags.length > 0 && (
        <>
          <p className="mt-3 mb-1.5 px-1 font-semibold text-xs">{say(texts.chosenTags)}</p>
          <ul className="flex flex-wrap gap-1.5">
            {tags.map((tag) => (
              <li key={tag}>
                <button
                  type="button"
                  aria-label={say(texts.removeTag(tag))}
                  onClick={() => setTags(tags.filter((other) => other !== tag))}
                  className="inline-flex min-h-9 max-w-full items-center gap-1 rounded-full bg-brand-soft px-3 font-semibold text-brand text-sm"
                >
                  <span className="truncate">{tag}</span>
                  <CloseIcon />
                </button>
              </li>
            ))}
          </ul>
        </>
      )}
    </DialogBox>
  );
}
