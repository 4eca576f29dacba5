import { appBuild, appVersion } from "../../core/appVersion";
import type { SigningSettings } from "../../core/net/contract/RequestSigner";
import { commonTexts } from "../../core/ui/commonTexts";
import { copyText } from "../../core/ui/copyText";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { DialogBox } from "../../core/ui/widgets/DialogBox";
import { texts } from "./texts";

declare const __SIGNING__: SigningSettings;

/** Details about the build and the browser, for bug reports. */
export function EnvironmentInfoDialog({ onClose }: { onClose: () => void }) {
  const say = useText();
  const info = [
    `${say(texts.environmentName)}: ${import.meta.env.MODE} v${appVersion} (${appBuild})`,
    `${say(texts.address)}: ${location.origin}`,
    // The server refuses every request that is signed with another key.
    `${say(texts.signingKey)}: ${__SIGNING__.appKey} ••••••••`,
    `${say(texts.browser)}: ${navigator.userAgent}`,
  ].join("\n");
  const copy = async () => {
    if (await copyText(info, texts.settingsCopied)) onClose();
  };
  return (
    <DialogBox
      title={say(texts.environment)}
      actions={
        <>
          <Button kind="quiet" onClick={onClose}>
            {say(commonTexts.close)}
          </Button>
          <Button onClick={copy}>{say(texts.copySettings)}</Button>
        </>
      }
    >
      <p className="whitespace-pre-line break-words leading-relaxed" data-selectable>
        {info}
      </p>
    </DialogBox>
  );
}
