import type { ComponentType } from "react";
import type { PolicyDocumentKey } from "../../../core/net/loadPolicyDocument";
import { AppToast } from "../../../core/ui/AppToast";
import type { Navigator } from "../../../core/ui/navigator/Navigator";
import { scrolledByKey } from "../../../core/ui/scrolledByKey";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { DialogBox } from "../../../core/ui/widgets/DialogBox";
import { texts } from "./texts";

const titles = {
  user_agreement: texts.termsOfService,
  privacy_policy: texts.privacyPolicy,
  third_party_sdk: texts.thirdParty,
} as const satisfies Record<PolicyDocumentKey, unknown>;

export async function showPolicyDocumentDialog(navigator: Navigator, document: PolicyDocumentKey) {
  // Loaded on demand, since few learners open these documents.
  const { PolicyDocument } = await import("./PolicyDocument");
  // The toast that asks for the consent would cover the dialog's button.
  AppToast.dismiss();
  await navigator.showDialog((close) => (
    <PolicyDocumentDialog document={document} Content={PolicyDocument} onClose={() => close()} />
  ));
}

interface PolicyDocumentDialogProps {
  document: PolicyDocumentKey;
  Content: ComponentType<{ document: PolicyDocumentKey }>;
  onClose: () => void;
}

function PolicyDocumentDialog({ document, Content, onClose }: PolicyDocumentDialogProps) {
  const say = useText();
  return (
    <DialogBox
      title={say(titles[document])}
      actions={<Button onClick={onClose}>{say(texts.understood)}</Button>}
    >
      <div ref={scrolledByKey} className="max-h-[55dvh] overflow-y-auto overscroll-y-contain">
        <Content document={document} />
      </div>
    </DialogBox>
  );
}
