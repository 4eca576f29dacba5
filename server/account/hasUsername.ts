import { sql } from "kysely";

/** SQL condition for the account with this username, in any capitals. */
export const hasUsername = (name: string) => sql<boolean>`lower(username) = ${name.toLowerCase()}`;
