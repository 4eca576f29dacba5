import { classes } from "../../core/ui/classes";
import { useLanguage, useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { ChipRow, ChoiceChip } from "../../core/ui/widgets/Chip";
import { sttLanguageName } from "./sttModels";
import { texts } from "./texts";

interface LanguageFilterChipsProps {
  languages: readonly string[];
  selected: ReadonlySet<string>;
  onChange: (selected: ReadonlySet<string>) => void;
}

/** Filters the list of voice models by language. */
export function LanguageFilterChips({ languages, selected, onChange }: LanguageFilterChipsProps) {
  const say = useText();
  const language = useLanguage();
  if (languages.length < 2) return null;
  const toggle = (code: string) =>
    onChange(
      selected.has(code)
        ? new Set([...selected].filter((each) => each !== code))
        : new Set([...selected, code]),
    );
  return (
    <>
      <div className="flex items-center justify-between px-1 font-bold text-muted text-sm">
        {say(texts.languages)}
        <span
          inert={selected.size === 0}
          className={classes("transition-opacity duration-150", selected.size === 0 && "opacity-0")}
        >
          <Button kind="quiet" className="-mr-3 px-3 text-brand" onClick={() => onChange(new Set())}>
            {say(texts.reset(selected.size))}
          </Button>
        </span>
      </div>
      <ChipRow label={say(texts.languages)}>
        <ChoiceChip selected={selected.size === 0} onTap={() => onChange(new Set())}>
          {say(texts.all)}
        </ChoiceChip>
        {languages.map((code) => (
          <ChoiceChip key={code} selected={selected.has(code)} onTap={() => toggle(code)}>
            {sttLanguageName(code, language)}
          </ChoiceChip>
        ))}
      </ChipRow>
    </>
  );
}
