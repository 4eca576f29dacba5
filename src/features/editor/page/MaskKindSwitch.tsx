import ImageIcon from "~icons/material-symbols/image-outline-rounded";
import TextIcon from "~icons/material-symbols/text-fields-rounded";
import { StockKind } from "../../../core/db/notetypes/AnkiNotetype";
import { useText } from "../../../core/ui/useText";
import { SegmentedSwitch } from "../../../core/ui/widgets/SegmentedSwitch";
import { texts } from "../texts";

interface MaskKindSwitchProps {
  isPicture: boolean;
  onSelectKind: (stockKind: number) => void;
}

/** Switches between blanks in a text and masks on a picture. */
export function MaskKindSwitch({ isPicture, onSelectKind }: MaskKindSwitchProps) {
  const say = useText();
  return (
    <SegmentedSwitch
      label={say(texts.maskKind)}
      options={[
        { value: StockKind.cloze as number, label: say(texts.textMask), icon: <TextIcon /> },
        { value: StockKind.imageOcclusion as number, label: say(texts.pictureMask), icon: <ImageIcon /> },
      ]}
      value={isPicture ? StockKind.imageOcclusion : StockKind.cloze}
      onChange={onSelectKind}
    />
  );
}
