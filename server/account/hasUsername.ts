import { sql } from "kysely";

/** For the account that somebody names. Capital letters make no difference. */
export const hasUsername = (name: string) => sql<boolean>`lower(username) = ${name.toLowerCase()}`;
