import type { Text } from "../../../core/text/Text";
import { AppToast } from "../../../core/ui/AppToast";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useText } from "../../../core/ui/useText";
import { Checkbox } from "../../../core/ui/widgets/Checkbox";
import { showPolicyDocumentDialog } from "./showPolicyDocumentDialog";
import { texts } from "./texts";

interface AgreementTickRowProps {
  value: boolean;
  /** The label, with placeholders for the links. */
  text?: Text;
  onChange: (value: boolean) => void;
}

const links = {
  "<terms>": { document: "user_agreement", title: texts.termsOfService },
  "<privacy>": { document: "privacy_policy", title: texts.privacyPolicy },
} as const;

const isLink = (part: string): part is keyof typeof links => part in links;

/** The checkbox for the learner's consent, with links to the documents. */
export function AgreementTickRow({ value, text = texts.agreement, onChange }: AgreementTickRowProps) {
  const say = useText();
  const navigator = useNavigator();
  const tick = (isTicked: boolean) => {
    onChange(isTicked);
    // A toast may still ask for the consent, and cover the next button.
    AppToast.dismiss();
  };
  return (
    <Checkbox checked={value} onChange={tick}>
      {say(text)
        .split(/(<\w+>)/)
        .map((part) =>
          isLink(part) ? (
            <button
              key={part}
              type="button"
              onClick={() => showPolicyDocumentDialog(navigator, links[part].document)}
              className="relative py-1 font-semibold text-brand underline decoration-brand/40 underline-offset-4 after:absolute after:-inset-x-1 after:-inset-y-2"
            >
              {say(links[part].title)}
            </button>
          ) : (
            part
          ),
        )}
    </Checkbox>
  );
}
