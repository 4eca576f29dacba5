import CloseIcon from "~icons/material-symbols/close-rounded";
import FolderIcon from "~icons/material-symbols/folder-open-outline-rounded";
import { findDeckNode } from "../../../core/db/buildDeckTree";
import { useAtomValue, useSetAtom } from "../../../core/state/atom";
import { deckDisplayName } from "../../../core/text/deckNames";
import { useText } from "../../../core/ui/useText";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { Row, RowGroup } from "../../../core/ui/widgets/Row";
import { deckListProvider } from "../../decks/deckListProvider";
import { pickTargetDeck } from "../../decks/pickDeck";
import type { NotetypeForm } from "./notetypeForm";
import { texts } from "./texts";

interface DefaultDeckRowProps {
  form: NotetypeForm;
  onChange: (form: NotetypeForm) => void;
}

/** Selects the deck for new notes of this type. */
export function DefaultDeckRow({ form, onChange }: DefaultDeckRowProps) {
  const say = useText();
  const pickDeck = useSetAtom(pickTargetDeck);
  const { roots } = useAtomValue(deckListProvider);
  const deck = form.did === undefined ? undefined : findDeckNode(roots, form.did)?.deck;
  const pick = async () => {
    const picked = await pickDeck({ selected: form.did });
    if (picked) onChange({ ...form, did: picked.id });
  };
  return (
    <RowGroup title={say(texts.defaultDeck)}>
      <div className="flex items-center">
        <Row
          icon={<FolderIcon />}
          title={say(deck ? deckDisplayName(deck) : texts.noDefaultDeck)}
          onTap={pick}
        />
        {deck && (
          <IconButton
            icon={<CloseIcon />}
            label={say(texts.clearDeck)}
            onClick={() => onChange({ ...form, did: undefined })}
            className="mr-1 text-muted"
          />
        )}
      </div>
    </RowGroup>
  );
}
