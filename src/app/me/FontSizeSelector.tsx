import SizeIcon from "~icons/material-symbols/format-size-rounded";
import {
  type AppFontScale,
  AppFontScaleNotifier,
  appFontScales,
} from "../../core/state/AppFontScaleNotifier";
import { useAtom } from "../../core/state/atom";
import { useText } from "../../core/ui/useText";
import { TileSelector } from "./TileSelector";
import { texts } from "./texts";

const scales = Object.keys(appFontScales) as AppFontScale[];
const previews: Record<AppFontScale, string> = {
  small: "0.8em",
  standard: "0.95em",
  large: "1.1em",
  extraLarge: "1.25em",
};

export function FontSizeSelector() {
  const say = useText();
  const [scale, setScale] = useAtom(AppFontScaleNotifier);
  return (
    <TileSelector
      title={say(texts.fontSize)}
      value={scale}
      onChange={setScale}
      options={scales.map((value) => ({
        value,
        icon: <SizeIcon style={{ fontSize: previews[value] }} />,
        label: say(texts[value]),
      }))}
    />
  );
}
