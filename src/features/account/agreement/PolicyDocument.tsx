import { useMemo } from "react";
import { apiClientProvider } from "../../../core/net/apiClientProvider";
import { loadPolicyDocument, type PolicyDocumentKey } from "../../../core/net/loadPolicyDocument";
import { effectiveLocaleProvider } from "../../../core/state/effectiveLocaleProvider";
import { loaded } from "../../../core/state/loaded";
import { useText } from "../../../core/ui/useText";
import { LoadedView } from "../../../core/ui/widgets/LoadedView";
import { MarkdownText } from "../../../core/ui/widgets/MarkdownText";
import { texts } from "./texts";

/** Loads the document each time it opens, so that nobody agrees to an outdated version. */
export function PolicyDocument({ document }: { document: PolicyDocumentKey }) {
  const source = useMemo(
    () =>
      loaded((get, signal) =>
        loadPolicyDocument(get(apiClientProvider), {
          document,
          signal,
          locale: get(effectiveLocaleProvider),
        }),
      ),
    [document],
  );
  const say = useText();
  return (
    <LoadedView of={source}>
      {(text) => (
        <>
          <MarkdownText>{text}</MarkdownText>
          {document === "third_party_sdk" && (
            <a
              // The build generates this file from its packages.
              href={`${import.meta.env.BASE_URL}licenses.txt`}
              target="_blank"
              rel="noopener"
              className="flex min-h-11 items-center font-semibold text-brand text-sm underline underline-offset-4"
            >
              {say(texts.licenses)}
            </a>
          )}
        </>
      )}
    </LoadedView>
  );
}
