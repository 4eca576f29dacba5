import { type Kysely, sql, type Transaction } from "kysely";
import { aiPrices } from "../../src/core/net/contract/prices";
import { withoutThoughts } from "../../src/core/text/withoutThoughts";
import type { AccountTables } from "../account/tables";
import { bookGems, holdGems, releaseGems } from "../economy/gems";
import type { EconomyTables } from "../economy/tables";
import type { AccountId } from "../frame/Api";
import { isTooOften } from "../frame/attempts";
import { loginExpired, Refusal } from "../frame/Refusal";
import type { Ground } from "../frame/Subject";
import { serverLog } from "../frame/serverLog";
import { lostBefore, showAlive } from "../frame/showAlive";
import { GrowingText } from "./GrowingText";
import type { Message, Model } from "./modelService";
import { busy, cancelled, failed, neverBegun, noEnergy, noModel, tooOften } from "./refusals";
import type { AiTables } from "./tables";

export interface AiOrder {
  readonly accountId: AccountId;
  readonly requestId: string;
  /** The learner's day, as the request tells it. */
  readonly date?: string;
  /** In gems. */
  readonly price: number;
  readonly messages: readonly Message[];
  /**
   * Makes the answer of all that the model wrote, and throws where that is worth nothing. Without it, the learner reads
   * along.
   */
  readonly finish?: (written: string) => string;
  /** What the learner reads where the model may write no more. */
  readonly endAtLimit?: (written: string) => string;
  /** Only what has begun before. */
  readonly isAgain?: boolean;
}

export type AiRunTables = AiTables & EconomyTables & AccountTables;
type Changing = Transaction<AiRunTables>;

const second = 1000;
const hour = 3600 * second;
const day = 24 * hour;
const runsAnHour = 60;
/** Of a network: ten for each learner of a large school. New accounts have gems, and strangers make hundreds. */
const runsOfNetworkAnHour = { network: 20_000 };
/** In characters. Whoever has read so much of an answer pays for it, also when they stop it. */
const goodPart = 200;
/** Failed, or cancelled before so much was read. The operator may have paid the model's service all the same. */
const wasForNothing = sql<boolean>`(state = 'failed' OR (state = 'cancelled' AND heard < ${goodPart}))`;
/** Of an account, in a day. Nobody comes so far by changing their mind. */
const mostForNothing = 60;
/** In characters. A model that writes more is stuck, and whoever reads it on a phone would be, too. */
const longestAnswer = 50_000;

/** Not by the name that the phone gives: that one may come again when the answer is forgotten. */
const paymentOf = (id: number) => `ai run ${id}`;

/** Changes one that is being worked on. There is none where another process has ended it. */
const changeRunning = (database: Kysely<AiRunTables>, id: number) =>
  database.updateTable("ai_runs").where("id", "=", id).where("state", "=", "running").returning("id");

/** Whoever worked on them has ended without a word. Their gems come back. */
export async function endLostRuns(changing: Changing, now: number, accountId?: AccountId): Promise<void> {
  const lost = await changing
    .updateTable("ai_runs")
    .set({ state: "failed" })
    .where("state", "=", "running")
    .where("started_at", ">", new Date(now - day))
    .where("seen_at", "<", lostBefore(now))
    .$if(accountId !== undefined, (query) => query.where("account_id", "=", accountId!))
    .returning(["id", "account_id"])
    .execute();
  for (const { id, account_id } of lost)
    await releaseGems(changing, { accountId: account_id, requestId: paymentOf(id), now });
}

/**
 * Asks the model. What has begun goes on until it is finished or cancelled, whoever listens: an answer waits for a week,
 * and its gems are taken in the transaction that stores it. No transaction is open while the model writes.
 */
export class AiRuns {
  private readonly database;
  /** Those that this process works on, by their number. */
  private readonly own = new Map<
    number,
    { text: GrowingText; controller: AbortController; ended: Promise<void> }
  >();

  constructor(
    private readonly ground: Ground<AiRunTables>,
    private readonly model: Model | undefined,
  ) {
    this.database = ground.database;
  }

  /** The answer to a request: a new one, or the one that it got before. Fails where it may not be asked now. */
  async answer(order: AiOrder): Promise<GrowingText> {
    if (!this.model) throw noModel();
    const { id, answer, isNew } = await this.database
      .transaction()
      .execute((changing) => this.begin(changing, order));
    if (isNew) return this.work(id, order, this.model);
    const own = this.own.get(id);
    if (own) return own.text;
    const text = new GrowingText();
    if (answer === null) this.wait(id, text);
    else {
      text.add(answer);
      text.finish();
    }
    return text;
  }

  /** Says whether it is paid for: what is finished already stays so, and a good part of an answer that was read is one. */
  async cancel({ accountId, requestId }: Pick<AiOrder, "accountId" | "requestId">): Promise<boolean> {
    const run = await this.database.transaction().execute(async (changing) => {
      const found = await changing
        .selectFrom("ai_runs")
        .select(["id", "state", "is_paid", "heard"])
        .where("account_id", "=", accountId)
        .where("request_id", "=", requestId)
        .where("state", "in", ["running", "done"])
        .forUpdate()
        .executeTakeFirst();
      if (found?.state !== "running") return found;
      const heard = Math.max(found.heard, this.heardOf(found.id));
      const is_paid = heard >= goodPart;
      await changing
        .updateTable("ai_runs")
        .set({ state: "cancelled", heard })
        .where("id", "=", found.id)
        .execute();
      const payment = { accountId, requestId: paymentOf(found.id), now: this.ground.now() };
      if (is_paid) await bookGems(changing, { ...payment, gems: aiPrices.answer });
      else await releaseGems(changing, payment);
      return { id: found.id, is_paid };
    });
    if (run) this.own.get(run.id)?.controller.abort(cancelled());
    return run?.is_paid ?? false;
  }

  /** The server ends. Nobody pays for what it did not finish. */
  async stop(): Promise<void> {
    const running = [...this.own.values()];
    for (const { controller } of running) controller.abort(failed());
    await Promise.all(running.map(({ ended }) => ended));
  }

  private heardOf(id: number) {
    return withoutThoughts(this.own.get(id)?.text.heard ?? "").length;
  }

  private giveBack(changing: Changing, accountId: AccountId, id: number) {
    return releaseGems(changing, { accountId, requestId: paymentOf(id), now: this.ground.now() });
  }

  private async begin(changing: Changing, order: AiOrder) {
    const { accountId, requestId, price, date, isAgain } = order;
    const now = this.ground.now();
    // Two phones take turns here.
    await changing
      .selectFrom("accounts")
      .select("id")
      .where("id", "=", accountId)
      .forNoKeyUpdate()
      .executeTakeFirstOrThrow(loginExpired);
    await endLostRuns(changing, now, accountId);

    const same = await changing
      .selectFrom("ai_runs")
      .select(["id", "answer"])
      .where("account_id", "=", accountId)
      .where("request_id", "=", requestId)
      .where("state", "in", ["running", "done"])
      .executeTakeFirst();
    if (same) return { ...same, isNew: false };
    if (isAgain) throw neverBegun();
    const recent = await changing
      .selectFrom("ai_runs")
      .select(["request_id", "state", "is_paid", "started_at", wasForNothing.as("was_for_nothing")])
      .where("account_id", "=", accountId)
      .where("started_at", ">=", new Date(now - day))
      .execute();
    // Proposals come unasked, so they stand in nobody's way.
    const isPaid = price > 0;
    const alike = recent.filter((run) => run.is_paid === isPaid);
    const other = alike.find((run) => run.state === "running");
    if (other) throw busy(other.request_id);
    if (recent.filter((run) => run.started_at.getTime() > now - hour).length >= runsAnHour) throw tooOften();
    if (alike.filter((run) => run.was_for_nothing).length >= mostForNothing) throw tooOften();
    if (await isTooOften("ai", { database: changing, now, most: runsOfNetworkAnHour })) throw tooOften();
    await this.checkTotal(changing, accountId, isPaid);
    const { id } = await changing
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
    if (isPaid) await holdGems(changing, { accountId, requestId: paymentOf(id), gems: price, date, now });
    return { id, answer: null, isNew: true };
  }

  /**
   * Nobody takes more of the day's total than they leave to others, and what is free leaves half of it to what is paid for.
   * What was for nothing takes nothing from others.
   */
  private async checkTotal(changing: Changing, accountId: AccountId, isPaid: boolean) {
    const { aiRequestsADay } = this.ground.settings;
    if (!Number.isFinite(aiRequestsADay)) return;
    const today = new Date(this.ground.now());
    today.setHours(0, 0, 0, 0);
    const total = isPaid ? aiRequestsADay : aiRequestsADay / 2;
    const { all, own } = await changing
      .selectFrom("ai_runs")
      .select((by) => [
        by.fn.countAll<number>().as("all"),
        by.fn.countAll<number>().filterWhere("account_id", "=", accountId).as("own"),
      ])
      .where("started_at", ">=", today)
      .$if(!isPaid, (query) => query.where("is_paid", "=", false))
      .where(sql<boolean>`NOT ${wasForNothing}`)
      .executeTakeFirstOrThrow();
    if (Number(own) >= total - Number(all)) throw noEnergy();
  }

  private work(id: number, order: AiOrder, model: Model): GrowingText {
    const text = new GrowingText();
    const controller = new AbortController();
    const stopShowing = showAlive(() => this.showWriter(id), { giveUp: () => controller.abort(cancelled()) });
    const ended = this.write(id, order, { text, model, signal: controller.signal })
      .then(
        () => text.finish(),
        async (error) => {
          const reason = controller.signal.aborted ? controller.signal.reason : error;
          await this.fail(id, order).catch((second) => serverLog.error("An AI request stays open", second));
          // Only what it says: where it was thrown tells nobody why a model is silent.
          if (!(reason instanceof Refusal))
            serverLog.error("The AI gave no answer", reason instanceof Error ? reason.message : reason);
          text.fail(reason instanceof Refusal ? reason : failed());
        },
      )
      .finally(() => {
        stopShowing();
        this.own.delete(id);
      });
    this.own.set(id, { text, controller, ended });
    return text;
  }

  private async write(
    id: number,
    order: AiOrder,
    { text, model, signal }: { text: GrowingText; model: Model; signal: AbortSignal },
  ) {
    let written = "";
    let isAtLimit = false;
    const onLimit = () => {
      isAtLimit = true;
    };
    for await (const piece of model(order.messages, { signal, onLimit })) {
      written += piece;
      if (!order.finish) text.add(piece);
      if (written.length > longestAnswer && withoutThoughts(written).length > longestAnswer) {
        onLimit();
        break;
      }
    }
    const said = withoutThoughts(written);
    if (!said.trim()) throw new Error("The model wrote nothing");
    const end = (isAtLimit && order.endAtLimit?.(said)) || "";
    const answer = order.finish?.(said) ?? said + end;
    const { accountId, price, date } = order;
    await this.database.transaction().execute(async (changing) => {
      const stored = await changeRunning(changing, id).set({ state: "done", answer }).executeTakeFirst();
      if (!stored) throw cancelled();
      if (price === 0) return;
      const now = this.ground.now();
      await bookGems(changing, { accountId, requestId: paymentOf(id), gems: price, date, now });
    });
    text.add(order.finish ? answer : end);
  }

  private fail(id: number, order: AiOrder) {
    return this.database.transaction().execute(async (changing) => {
      const ended = await changeRunning(changing, id).set({ state: "failed" }).executeTakeFirst();
      if (ended) await this.giveBack(changing, order.accountId, id);
    });
  }

  /** Another process may have cancelled it. */
  private async showWriter(id: number): Promise<boolean> {
    const now = { seen_at: new Date(this.ground.now()), heard: this.heardOf(id) };
    return (await changeRunning(this.database, id).set(now).executeTakeFirst()) !== undefined;
  }

  /** For an answer that another process works on. */
  private async wait(id: number, text: GrowingText) {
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
        if (run.seen_at < lostBefore(this.ground.now())) throw failed();
        await new Promise((resolve) => setTimeout(resolve, second));
      }
    } catch (error) {
      text.fail(error);
    }
  }
}
