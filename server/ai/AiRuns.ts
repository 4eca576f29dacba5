import { type Kysely, sql, type Transaction } from "kysely";
import { aiPrices } from "../../src/core/net/contract/prices";
import { stripThinking } from "../../src/core/text/stripThinking";
import type { AccountTables } from "../account/tables";
import type { AccountId } from "../core/Api";
import { loginExpired, Refusal } from "../core/Refusal";
import { exceedsRateLimit } from "../core/rateLimit";
import type { ServerContext } from "../core/ServerFeature";
import { serverLog } from "../core/serverLog";
import { heartbeatCutoff, startHeartbeat } from "../core/startHeartbeat";
import { chargeGems, releaseGems, reserveGems } from "../economy/gems";
import type { EconomyTables } from "../economy/tables";
import type { Message, Model } from "./modelService";
import { busy, cancelled, failed, noEnergy, noModel, tooOften, unknownRequest } from "./refusals";
import { TextStream } from "./TextStream";
import type { AiTables } from "./tables";

export interface AiOrder {
  readonly accountId: AccountId;
  readonly requestId: string;
  /** The learner's date, as sent in the request. */
  readonly date?: string;
  /** In gems. */
  readonly price: number;
  readonly messages: readonly Message[];
  /**
   * Converts the model's complete text to the answer, and throws if it is unusable. Without `finish`, the
   * text is streamed to the learner.
   */
  readonly finish?: (modelText: string) => string;
  /** Returns the text to append if the model reached its length limit. */
  readonly endAtLimit?: (modelText: string) => string;
  /** Only fetches the answer to an earlier request, and never starts a new one. */
  readonly isAgain?: boolean;
}

export type AiRunTables = AiTables & EconomyTables & AccountTables;
type RunTransaction = Transaction<AiRunTables>;

const second = 1000;
const hour = 3600 * second;
const day = 24 * hour;
const runsAnHour = 60;
/** Rate limit: ten for each learner of a large school. An attacker could create hundreds of accounts. */
const runsOfNetworkAnHour = { network: 20_000 };
/** In characters. A learner who has read this much of an answer pays for it, even after cancelling it. */
const minPaidLength = 200;
/** Whether a request failed or was cancelled early. It is free for the learner, but not for the operator. */
const isWasted = sql<boolean>`(state = 'failed' OR (state = 'cancelled' AND heard < ${minPaidLength}))`;
/** Limit of such requests per account and day. Nobody cancels that many by mistake. */
const maxWasted = 60;
/** In characters. A model that writes more is stuck in a loop, and its text could freeze a phone. */
const maxAnswerLength = 50_000;

/** Not derived from the phone's `request_id`, which may come again after the answer was deleted. */
const paymentOf = (id: number) => `ai run ${id}`;

/** Updates a running request. Returns nothing if another process has ended it. */
const changeRunning = (database: Kysely<AiRunTables>, id: number) =>
  database.updateTable("ai_runs").where("id", "=", id).where("state", "=", "running").returning("id");

/** Refunds requests whose process has crashed, and marks them as failed. */
export async function failStaleRuns(
  transaction: RunTransaction,
  now: number,
  accountId?: AccountId,
): Promise<void> {
  const staleRuns = await transaction
    .updateTable("ai_runs")
    .set({ state: "failed" })
    .where("state", "=", "running")
    .where("started_at", ">", new Date(now - day))
    .where("seen_at", "<", heartbeatCutoff(now))
    .$if(accountId !== undefined, (query) => query.where("account_id", "=", accountId!))
    .returning(["id", "account_id"])
    .execute();
  for (const { id, account_id } of staleRuns)
    await releaseGems(transaction, { accountId: account_id, requestId: paymentOf(id), now });
}

/**
 * Sends requests to the model. They continue until they are finished or cancelled, even if the phone
 * disconnects. Answers are stored for a week, and gems are charged in the same transaction. No transaction is
 * open while the model writes.
 */
export class AiRuns {
  private readonly database;
  /** The requests that this process is working on, by id. */
  private readonly ownRuns = new Map<
    number,
    { text: TextStream; controller: AbortController; ended: Promise<void> }
  >();

  constructor(
    private readonly context: ServerContext<AiRunTables>,
    private readonly model: Model | undefined,
  ) {
    this.database = context.database;
  }

  /** Starts a request, or returns the answer to an earlier one with its `requestId`. Throws at a limit. */
  async answer(order: AiOrder): Promise<TextStream> {
    const run = await this.database
      .transaction()
      .execute((transaction) => this.findOrCreate(transaction, order));
    // Not thrown in the transaction: a rollback would revive stale runs, which could still be charged.
    if (!run) throw unknownRequest();
    const { id, answer, isNew } = run;
    if (isNew) return this.work(id, order, this.model!);
    const ownRun = this.ownRuns.get(id);
    if (ownRun) return ownRun.text;
    const text = new TextStream();
    if (answer === null) this.wait(id, text);
    else {
      text.add(answer);
      text.finish();
    }
    return text;
  }

  /**
   * Cancels a request. Returns whether the learner pays: it was finished, or `minPaidLength` was read. Returns
   * `undefined` if the request is unknown: under load, it may still wait in a queue, and start later.
   */
  async cancel({ accountId, requestId }: Pick<AiOrder, "accountId" | "requestId">) {
    const run = await this.database.transaction().execute(async (transaction) => {
      const storedRun = await transaction
        .selectFrom("ai_runs")
        .select(["id", "state", "is_paid", "heard"])
        .where("account_id", "=", accountId)
        .where("request_id", "=", requestId)
        .where("state", "in", ["running", "done"])
        .forUpdate()
        .executeTakeFirst();
      if (storedRun?.state !== "running") return storedRun;
      const receivedLength = Math.max(storedRun.heard, this.countReceived(storedRun.id));
      const is_paid = receivedLength >= minPaidLength;
      await transaction
        .updateTable("ai_runs")
        .set({ state: "cancelled", heard: receivedLength })
        .where("id", "=", storedRun.id)
        .execute();
      const payment = { accountId, requestId: paymentOf(storedRun.id), now: this.context.now() };
      if (is_paid) await chargeGems(transaction, { ...payment, gems: aiPrices.answer });
      else await releaseGems(transaction, payment);
      return { id: storedRun.id, is_paid };
    });
    if (run) this.ownRuns.get(run.id)?.controller.abort(cancelled());
    return run?.is_paid;
  }

  /** Aborts and refunds the running requests when the server stops. */
  async stop(): Promise<void> {
    const running = [...this.ownRuns.values()];
    for (const { controller } of running) controller.abort(failed());
    await Promise.all(running.map(({ ended }) => ended));
  }

  private countReceived(id: number) {
    return stripThinking(this.ownRuns.get(id)?.text.receivedText ?? "").length;
  }

  private refund(transaction: RunTransaction, accountId: AccountId, id: number) {
    return releaseGems(transaction, { accountId, requestId: paymentOf(id), now: this.context.now() });
  }

  private async findOrCreate(transaction: RunTransaction, order: AiOrder) {
    const { accountId, requestId, price, date, isAgain } = order;
    const now = this.context.now();
    // Locks the account, so that two phones cannot both start a request.
    await transaction
      .selectFrom("accounts")
      .select("id")
      .where("id", "=", accountId)
      .forNoKeyUpdate()
      .executeTakeFirstOrThrow(loginExpired);
    await failStaleRuns(transaction, now, accountId);

    const earlierRun = await transaction
      .selectFrom("ai_runs")
      .select(["id", "answer"])
      .where("account_id", "=", accountId)
      .where("request_id", "=", requestId)
      .where("state", "in", ["running", "done"])
      .executeTakeFirst();
    if (earlierRun) return { ...earlierRun, isNew: false };
    if (isAgain) return undefined;
    if (!this.model) throw noModel();
    const recentRuns = await transaction
      .selectFrom("ai_runs")
      .select(["request_id", "state", "is_paid", "started_at", isWasted.as("was_wasted")])
      .where("account_id", "=", accountId)
      .where("started_at", ">=", new Date(now - day))
      .execute();
    // Free requests start automatically, so they must not block those that the learner pays for.
    const isPaid = price > 0;
    const similarRuns = recentRuns.filter((run) => run.is_paid === isPaid);
    const runningRun = similarRuns.find((run) => run.state === "running");
    if (runningRun) throw busy(runningRun.request_id);
    if (recentRuns.filter((run) => run.started_at.getTime() > now - hour).length >= runsAnHour)
      throw tooOften();
    if (similarRuns.filter((run) => run.was_wasted).length >= maxWasted) throw tooOften();
    if (await exceedsRateLimit("ai", { database: transaction, now, limit: runsOfNetworkAnHour }))
      throw tooOften();
    await this.checkTotal(transaction, accountId, isPaid);
    const { id } = await transaction
      .insertInto("ai_runs")
      .values({
        account_id: accountId,
        request_id: requestId,
        is_paid: isPaid,
        state: "running",
        started_at: new Date(now),
        seen_at: new Date(now),
      })
      .returning("id")
      .executeTakeFirstOrThrow();
    if (isPaid)
      await reserveGems(transaction, { accountId, requestId: paymentOf(id), gems: price, date, now });
    return { id, answer: null, isNew: true };
  }

  /**
   * Enforces the server's daily limit. An account cannot use more than it leaves to others, and free requests
   * cannot use more than half. Failed ones and those that were cancelled early do not count.
   */
  private async checkTotal(transaction: RunTransaction, accountId: AccountId, isPaid: boolean) {
    const { aiRequestsADay } = this.context.settings;
    if (!Number.isFinite(aiRequestsADay)) return;
    const today = new Date(this.context.now());
    today.setHours(0, 0, 0, 0);
    const total = isPaid ? aiRequestsADay : aiRequestsADay / 2;
    const { all, own } = await transaction
      .selectFrom("ai_runs")
      .select((by) => [
        by.fn.countAll<number>().as("all"),
        by.fn.countAll<number>().filterWhere("account_id", "=", accountId).as("own"),
      ])
      .where("started_at", ">=", today)
      .$if(!isPaid, (query) => query.where("is_paid", "=", false))
      .where(sql<boolean>`NOT ${isWasted}`)
      .executeTakeFirstOrThrow();
    if (own >= total - all) throw noEnergy();
  }

  private work(id: number, order: AiOrder, model: Model): TextStream {
    const text = new TextStream();
    const controller = new AbortController();
    const stopHeartbeat = startHeartbeat(() => this.writeHeartbeat(id), {
      abort: () => controller.abort(cancelled()),
    });
    const ended = this.write(id, order, { text, model, signal: controller.signal })
      .then(
        () => text.finish(),
        async (error) => {
          const reason = controller.signal.aborted ? controller.signal.reason : error;
          await this.fail(id, order).catch((storeError) =>
            serverLog.error(`AI request ${id} could not be marked as failed`, storeError),
          );
          // Without the stack trace, which does not tell why a model has failed.
          if (!(reason instanceof Refusal))
            serverLog.error(`AI request ${id} failed`, reason instanceof Error ? reason.message : reason);
          text.fail(reason instanceof Refusal ? reason : failed());
        },
      )
      .finally(() => {
        stopHeartbeat();
        this.ownRuns.delete(id);
      });
    this.ownRuns.set(id, { text, controller, ended });
    return text;
  }

  private async write(
    id: number,
    order: AiOrder,
    { text, model, signal }: { text: TextStream; model: Model; signal: AbortSignal },
  ) {
    let modelText = "";
    let isAtLimit = false;
    const onLimit = () => {
      isAtLimit = true;
    };
    for await (const piece of model(order.messages, { signal, onLimit })) {
      modelText += piece;
      if (!order.finish) text.add(piece);
      if (modelText.length > maxAnswerLength && stripThinking(modelText).length > maxAnswerLength) {
        onLimit();
        break;
      }
    }
    const answerText = stripThinking(modelText);
    if (!answerText.trim()) throw new Error("The model's answer is empty");
    const end = (isAtLimit && order.endAtLimit?.(answerText)) || "";
    const answer = order.finish?.(answerText) ?? answerText + end;
    const { accountId, price, date } = order;
    await this.database.transaction().execute(async (transaction) => {
      const updatedRun = await changeRunning(transaction, id)
        .set({ state: "done", answer })
        .executeTakeFirst();
      if (!updatedRun) throw cancelled();
      if (price === 0) return;
      const now = this.context.now();
      await chargeGems(transaction, { accountId, requestId: paymentOf(id), gems: price, date, now });
    });
    text.add(order.finish ? answer : end);
  }

  private fail(id: number, order: AiOrder) {
    return this.database.transaction().execute(async (transaction) => {
      const updatedRun = await changeRunning(transaction, id).set({ state: "failed" }).executeTakeFirst();
      if (updatedRun) await this.refund(transaction, order.accountId, id);
    });
  }

  /** Writes the heartbeat. Returns false if the request was cancelled, perhaps by another process. */
  private async writeHeartbeat(id: number): Promise<boolean> {
    const heartbeat = { seen_at: new Date(this.context.now()), heard: this.countReceived(id) };
    return (await changeRunning(this.database, id).set(heartbeat).executeTakeFirst()) !== undefined;
  }

  /** Polls the database for an answer that another process is working on. */
  private async wait(id: number, text: TextStream) {
    try {
      for (;;) {
        const run = await this.database
          .selectFrom("ai_runs")
          .select(["state", "answer", "seen_at"])
          .where("id", "=", id)
          .executeTakeFirst();
        if (run?.state === "done") {
          text.add(run.answer!);
          text.finish();
          return;
        }
        if (run?.state !== "running") throw run?.state === "cancelled" ? cancelled() : failed();
        if (run.seen_at < heartbeatCutoff(this.context.now())) throw failed();
        await new Promise((resolve) => setTimeout(resolve, second));
      }
    } catch (error) {
      text.fail(error);
    }
  }
}
