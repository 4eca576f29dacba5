import type { PolicyDocumentKey } from "../../../core/net/loadPolicyDocument";
import { pageKey } from "../../../core/ui/navigator/Navigator";

/** Shows one document, or a tab for each if there is no `document`. */
export const policyDocumentsPage = pageKey<{ document?: PolicyDocumentKey }>("policyDocuments");
