import { AppLogger } from "../../core/AppLogger";
import type { Text } from "../../core/text/Text";
import type { Navigator } from "../../core/ui/navigator/Navigator";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { AssetDialog } from "../economy/AssetDialog";
import { AssetIcon } from "../economy/AssetIcon";
import { texts } from "./texts";

/** Opens when the server's AI has reached its limit for today. `message` comes from the server. */
export function showAiEnergyDialog(navigator: Navigator, message: Text): Promise<void> {
  AppLogger.warning(`[AiEnergyDialog] 触发 AI 能量不足弹窗: message=${message.zh}`);
  return navigator.showDialog((close) => <AiEnergyDialog message={message} onClose={() => close()} />);
}

function AiEnergyDialog({ message, onClose }: { message: Text; onClose: () => void }) {
  const say = useText();
  return (
    <AssetDialog
      icon={<AssetIcon asset="energy" />}
      title={texts.energyGone}
      detail={message}
      actions={
        <Button wide onClick={onClose}>
          {say(texts.gotIt)}
        </Button>
      }
    />
  );
}
