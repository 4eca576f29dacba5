import type { PolicyDocumentKey } from "../../../core/net/loadPolicyDocument";
import { pageKey } from "../../../core/ui/navigator/Navigator";

/** Shows one document, or links to all of them if there is no `document`. */
export const policyDocumentsPage = pageKey<{ document?: PolicyDocumentKey }>("policyDocuments");
