import { useRef, useState } from "react";
import type { PolicyDocumentKey } from "../../../core/net/loadPolicyDocument";
import { Page } from "../../../core/ui/navigator/Page";
import { useText } from "../../../core/ui/useText";
import { SegmentedSwitch } from "../../../core/ui/widgets/SegmentedSwitch";
import { PolicyDocument } from "./PolicyDocument";
import { texts } from "./texts";

export function PolicyDocumentsPage({ document: only }: { document?: PolicyDocumentKey }) {
  const say = useText();
  const [document, setDocument] = useState<PolicyDocumentKey>(only ?? "user_agreement");
  const scroll = useRef<HTMLDivElement>(null);
  const open = (next: PolicyDocumentKey) => {
    setDocument(next);
    scroll.current?.scrollTo(0, 0);
  };
  return (
    <Page
      title={say(texts.termsAndPrivacy)}
      scrollRef={scroll}
      subheader={
        !only && (
          <SegmentedSwitch<PolicyDocumentKey>
            label={say(texts.termsAndPrivacy)}
            value={document}
            onChange={open}
            options={[
              { value: "user_agreement", label: say(texts.termsOfService) },
              { value: "privacy_policy", label: say(texts.privacyPolicy) },
              { value: "third_party_sdk", label: say(texts.thirdParty) },
            ]}
          />
        )
      }
    >
      <div className="px-1 pt-3">
        <PolicyDocument key={document} document={document} />
      </div>
    </Page>
  );
}
