import DarkIcon from "~icons/material-symbols/dark-mode-outline-rounded";
import SystemIcon from "~icons/material-symbols/desktop-windows-outline-rounded";
import NaturalIcon from "~icons/material-symbols/eco-outline-rounded";
import LightIcon from "~icons/material-symbols/light-mode-outline-rounded";
import { AppThemeModeNotifier, appThemeModes } from "../../core/state/AppThemeModeNotifier";
import { useAtom } from "../../core/state/atom";
import { useText } from "../../core/ui/useText";
import { TileSelector } from "./TileSelector";
import { texts } from "./texts";

const icons = { light: LightIcon, dark: DarkIcon, natural: NaturalIcon, system: SystemIcon } as const;

export function ThemeModeSelector() {
  const say = useText();
  const [mode, setMode] = useAtom(AppThemeModeNotifier);
  return (
    <TileSelector
      title={say(texts.themeMode)}
      value={mode}
      onChange={setMode}
      options={appThemeModes.map((value) => {
        const Icon = icons[value];
        return { value, icon: <Icon />, label: say(texts[value]) };
      })}
    />
  );
}
