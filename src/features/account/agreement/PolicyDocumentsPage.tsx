import { useState } from "react";
import type { PolicyDocumentKey } from "../../../core/net/loadPolicyDocument";
import { Page } from "../../../core/ui/navigator/Page";
import { scrolledByKey } from "../../../core/ui/scrolledByKey";
import { useText } from "../../../core/ui/useText";
import { SegmentedSwitch } from "../../../core/ui/widgets/SegmentedSwitch";
import { PolicyDocument } from "./PolicyDocument";
import { texts } from "./texts";

export function PolicyDocumentsPage({ document: only }: { document?: PolicyDocumentKey }) {
  const say = useText();
  const [document, setDocument] = useState<PolicyDocumentKey>(only ?? "user_agreement");
  return (
    <Page
      title={say(texts.termsAndPrivacy)}
      view={document}
      scrollRef={scrolledByKey}
      subheader={
        !only && (
          <SegmentedSwitch<PolicyDocumentKey>
            label={say(texts.termsAndPrivacy)}
            value={document}
            onChange={setDocument}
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
        <PolicyDocument document={document} />
      </div>
    </Page>
  );
}
