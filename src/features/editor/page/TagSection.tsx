import AddIcon from "~icons/material-symbols/add-rounded";
import CloseIcon from "~icons/material-symbols/close-rounded";
import { removingOne } from "../../../core/ui/doubleTap";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useText } from "../../../core/ui/useText";
import { texts } from "../texts";
import type { CardPartProps } from "./NoteField";
import { showTagPickerSheet } from "./TagPickerSheet";

export function TagSection({ state: { tags }, onChange }: CardPartProps) {
  const say = useText();
  const navigator = useNavigator();
  const pick = async () => {
    const picked = await showTagPickerSheet(navigator, tags);
    if (picked) onChange((now) => ({ ...now, tags: picked }));
  };
  const look = "inline-flex min-h-9 max-w-full items-center gap-1 rounded-full px-3 font-semibold text-sm";
  return (
    <ul aria-label={say(texts.tags)} className="flex flex-wrap gap-2">
      {tags.map((tag) => (
        <li key={tag} className="max-w-full">
          <button
            type="button"
            aria-label={say(texts.removeTag(tag))}
            onClick={removingOne(() =>
              onChange((now) => ({ ...now, tags: now.tags.filter((each) => each !== tag) })),
            )}
            className={`${look} bg-brand-soft text-brand`}
          >
            <span className="truncate">{tag}</span>
            <CloseIcon />
          </button>
        </li>
      ))}
      <li>
        <button type="button" onClick={pick} className={`${look} border border-line bg-surface text-muted`}>
          <AddIcon />
          {say(texts.addTag)}
        </button>
      </li>
    </ul>
  );
}
