import { pageKey } from "../../core/ui/navigator/Navigator";

export const policyDocumentsPage = pageKey("policyDocuments");
