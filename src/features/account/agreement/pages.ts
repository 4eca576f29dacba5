import type { PolicyDocumentKey } from "../../../core/net/loadPolicyDocument";
import { pageKey } from "../../../core/ui/navigator/Navigator";

/** With a document, only that one. */
export const policyDocumentsPage = pageKey<{ document?: PolicyDocumentKey }>("policyDocuments");
