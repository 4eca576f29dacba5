import * as contract from "../../src/core/net/contract/market";
import type { Text } from "../../src/core/text/Text";
import type { Api } from "../core/Api";
import { notFound, tooManyRequests } from "../core/Refusal";
import { type AttemptTables, exceedsRateLimit } from "../core/rateLimit";
import type { Database } from "../database/openDatabase";
import { readPage } from "../database/readPage";
import { noDeck } from "./noDeck";
import type { MarketTables } from "./tables";

const texts = {
  tooMany: { zh: "提交过于频繁，请稍后再试", en: "Too many reports at once. Please try again later." },
  noReport: { zh: "未找到该举报记录", en: "Report record not found" },
} satisfies Record<string, Text>;

/** Rate limit. More reports of one learner would only hide those of others. */
const reportsAnHour = { caller: 20, network: 200 };

/** Learners report decks here, and see what the operator has decided. */
export function serveReports(
  api: Api,
  { database, now }: { database: Database<MarketTables & AttemptTables>; now: () => number },
) {
  api.handle(contract.reportDeck, async ({ deck_id, reason_type, description }, { accountId, language }) => {
    const deck = await database
      .selectFrom("market_decks")
      .select("name")
      .where("id", "=", deck_id)
      .executeTakeFirst();
    if (!deck) throw noDeck();
    if (await exceedsRateLimit("reports of decks", { database, now: now(), limit: reportsAnHour }))
      throw tooManyRequests(texts.tooMany);
    await database
      .insertInto("market_reports")
      .values({
        account_id: accountId,
        deck_id,
        deck_name: deck.name,
        reason_type,
        description,
        language,
        handled_at: null,
        created_at: new Date(now()),
      })
      .execute();
  });

  const reportsBy = (accountId: number) =>
    database
      .selectFrom("market_reports")
      .where("account_id", "=", accountId)
      .select([
        "id",
        "deck_id",
        "deck_name",
        "reason_type",
        "description",
        "status",
        "handle_note",
        "handled_at",
        "created_at",
      ]);
  const reportOf = (row: Awaited<ReturnType<ReturnType<typeof reportsBy>["execute"]>>[number]) => ({
    ...row,
    handled_at: row.handled_at ? new Date(row.handled_at).toISOString() : "",
    created_at: new Date(row.created_at).toISOString(),
  });

  api.handle(contract.deckReportDetail, async ({ report_id }, { accountId }) => {
    const found = await reportsBy(accountId).where("id", "=", report_id).executeTakeFirst();
    if (!found) throw notFound(texts.noReport);
    return reportOf(found);
  });

  api.handle(contract.myDeckReports, async ({ page, size }, { accountId }) => {
    const newest = reportsBy(accountId).orderBy("id", "desc");
    const { rows, total } = await readPage(database, { page, size }, newest);
    return { list: rows.map(reportOf), total };
  });
}
