import { useMemo } from "react";
import { apiClientProvider } from "../../../core/net/apiClientProvider";
import { loadPolicyDocument, type PolicyDocumentKey } from "../../../core/net/loadPolicyDocument";
import { effectiveLocaleProvider } from "../../../core/state/effectiveLocaleProvider";
import { loaded } from "../../../core/state/loaded";
import { LoadedView } from "../../../core/ui/widgets/LoadedView";
import { MarkdownText } from "../../../core/ui/widgets/MarkdownText";

/** Fetched each time it is opened, so that nobody agrees to an old one. */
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
  return <LoadedView of={source}>{(text) => <MarkdownText>{text}</MarkdownText>}</LoadedView>;
}
