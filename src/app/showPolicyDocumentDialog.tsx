import type { Navigator } from "../core/ui/Navigator";
import { useText } from "../core/ui/useText";
import { Button } from "../core/ui/widgets/Button";
import { DialogBox } from "../core/ui/widgets/DialogBox";
import type { PolicyDocumentKey } from "./policyDocuments";
import { texts } from "./texts";

const titles = {
  user_agreement: texts.termsOfService,
  privacy_policy: texts.privacyPolicy,
  third_party_sdk: texts.thirdParty,
} as const satisfies Record<PolicyDocumentKey, unknown>;

/** Shows one document over the screen. */
export async function showPolicyDocumentDialog(navigator: Navigator, document: PolicyDocumentKey) {
  // Long texts that most people never open are fetched when somebody does.
  const { PolicyDocument } = await import("./PolicyDocument");
  const Dialog = ({ close }: { close: () => void }) => {
    const say = useText();
    return (
      <DialogBox
        title={say(titles[document])}
        actions={<Button onClick={close}>{say(texts.understood)}</Button>}
      >
        <div className="max-h-[55dvh] overflow-y-auto overscroll-contain">
          <PolicyDocument document={document} />
        </div>
      </DialogBox>
    );
  };
  await navigator.showDialog((close) => <Dialog close={() => close()} />);
}
