import type { Transaction } from "kysely";
import type { AccountTables } from "../account/tables";
import { withTables } from "../database/openDatabase";
import { bookGems, holdGems, releaseGems } from "../economy/gems";
import type { EconomyTables } from "../economy/tables";
import type { AccountId } from "../frame/Api";
import { Refusal } from "../frame/Refusal";
import type { Ground } from "../frame/Subject";
import { serverLog } from "../frame/serverLog";
import { GrowingText } from "./GrowingText";
import type { Message, Model } from "./modelService";
import { busy, cancelled, failed, noEnergy, noModel, tooOften } from "./refusals";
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
}

type Tables = AiTables & EconomyTables & AccountTables;
type Changing = Transaction<Tables>;

const second = 1000;
const hour = 3600 * second;
const day = 24 * hour;
const runsAnHour = 60;
const signOfLifeMs = 5 * second;
/** Whoever worked on it is gone. */
const isLostAfterMs = 30 * second;

/** Not by the name that the phone gives: that one may come again when the answer is forgotten. */
const paymentOf = (id: number) => `ai run ${id}`;

/**
 * Asks the model. What has begun goes on until it is finished or cancelled, whoever listens: an answer waits for a day,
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
    private readonly ground: Ground,
    private readonly model: Model | undefined,
  ) {
    this.database = withTables<Tables>(ground.database);
  }

  /** The answer to a request: a new one, or the one that it got before. Fails where it may not be asked now. */
  async answer(order: AiOrder): Promise<GrowingText> {
    if (!this.model) throw noModel();
    const { id, answer, isNew } = await this.database
      .transaction()
      .execute((changing) => this.begin(changing, order));
    if (isNew) return this.work(id, order, this.model);
    const text = this.own.get(id)?.text ?? new GrowingText();
    if (answer !== null) {
      text.add(answer);
      text.finish();
    } else if (!this.own.has(id)) {
      this.wait(id, text);
    }
    return text;
  }

  /** Nothing is paid for it. What is finished already stays so. */
  async cancel({ accountId, requestId }: Pick<AiOrder, "accountId" | "requestId">): Promise<void> {
    const ids = await this.database.transaction().execute(async (changing) => {
      const ended = await changing
        .updateTable("ai_runs")
        .set({ state: "cancelled" })
        .where("account_id", "=", accountId)
        .where("request_id", "=", requestId)
        .where("state", "=", "running")
        .returning("id")
        .execute();
      for (const { id } of ended) await this.giveBack(changing, accountId, id);
      return ended.map(({ id }) => id);
    });
    for (const id of ids) this.own.get(id)?.controller.abort(cancelled());
  }

  /** The server ends. Nobody pays for what it did not finish. */
  async stop(): Promise<void> {
    const running = [...this.own.values()];
    for (const { controller } of running) controller.abort(failed());
    await Promise.all(running.map(({ ended }) => ended));
  }

  /** Deletes answers that nobody may fetch any more. */
  async forget(): Promise<void> {
    await this.database
      .deleteFrom("ai_runs")
      .where("started_at", "<", new Date(this.ground.now() - day))
      .execute();
  }

  private giveBack(changing: Changing, accountId: AccountId, id: number) {
    return releaseGems(changing, { accountId, requestId: paymentOf(id), now: this.ground.now() });
  }

  private async begin(changing: Changing, order: AiOrder) {
    const { accountId, requestId, price, date } = order;
    const now = this.ground.now();
    // Two phones take turns here.
    await changing
      .selectFrom("accounts")
      .select("id")
      .where("id", "=", accountId)
      .forNoKeyUpdate()
      .executeTakeFirstOrThrow();
    const lost = await changing
      .updateTable("ai_runs")
      .set({ state: "failed" })
      .where("account_id", "=", accountId)
      .where("state", "=", "running")
      .where("seen_at", "<", new Date(now - isLostAfterMs))
      .returning("id")
      .execute();
    for (const { id } of lost) await this.giveBack(changing, accountId, id);

    const recent = await changing
      .selectFrom("ai_runs")
      .select(["id", "request_id", "state", "is_paid", "started_at"])
      .where("account_id", "=", accountId)
      .where("started_at", ">=", new Date(now - day))
      .execute();
    const same = recent.find(
      (run) => run.request_id === requestId && (run.state === "running" || run.state === "done"),
    );
    if (same) {
      const { answer } = await changing
        .selectFrom("ai_runs")
        .select("answer")
        .where("id", "=", same.id)
        .executeTakeFirstOrThrow();
      return { id: same.id, answer, isNew: false };
    }
    // Proposals come unasked, so they stand in nobody's way.
    const isPaid = price > 0;
    const other = recent.find((run) => run.state === "running" && run.is_paid === isPaid);
    if (other) throw busy(other.request_id);
    if (recent.filter((run) => run.started_at.getTime() > now - hour).length >= runsAnHour) throw tooOften();
    await this.checkTotal(changing);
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

  /** What the model's service could not do costs nobody anything. */
  private async checkTotal(changing: Changing) {
    const { aiRequestsADay } = this.ground.settings;
    if (!Number.isFinite(aiRequestsADay)) return;
    const today = new Date(this.ground.now());
    today.setHours(0, 0, 0, 0);
    const { count } = await changing
      .selectFrom("ai_runs")
      .select((by) => by.fn.countAll<number>().as("count"))
      .where("started_at", ">=", today)
      .where("state", "<>", "failed")
      .executeTakeFirstOrThrow();
    if (Number(count) >= aiRequestsADay) throw noEnergy();
  }

  private work(id: number, order: AiOrder, model: Model): GrowingText {
    const text = new GrowingText();
    const controller = new AbortController();
    const alive = setInterval(() => this.showAlive(id, controller), signOfLifeMs);
    const ended = this.write(id, order, model(order.messages, controller.signal), text)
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
        clearInterval(alive);
        this.own.delete(id);
      });
    this.own.set(id, { text, controller, ended });
    return text;
  }

  private async write(id: number, order: AiOrder, pieces: AsyncIterable<string>, text: GrowingText) {
    let written = "";
    for await (const piece of pieces) {
      written += piece;
      if (!order.finish) text.add(piece);
    }
    if (!written.trim()) throw new Error("The model wrote nothing");
    const answer = order.finish?.(written) ?? written;
    const { accountId, price, date } = order;
    await this.database.transaction().execute(async (changing) => {
      const stored = await changing
        .updateTable("ai_runs")
        .set({ state: "done", answer })
        .where("id", "=", id)
        .where("state", "=", "running")
        .returning("id")
        .executeTakeFirst();
      if (!stored) throw cancelled();
      if (price === 0) return;
      const now = this.ground.now();
      await bookGems(changing, { accountId, requestId: paymentOf(id), gems: price, date, now });
    });
    if (order.finish) text.add(answer);
  }

  private fail(id: number, order: AiOrder) {
    return this.database.transaction().execute(async (changing) => {
      const ended = await changing
        .updateTable("ai_runs")
        .set({ state: "failed" })
        .where("id", "=", id)
        .where("state", "=", "running")
        .returning("id")
        .executeTakeFirst();
      if (ended) await this.giveBack(changing, order.accountId, id);
    });
  }

  /** Another process may have cancelled it. */
  private async showAlive(id: number, controller: AbortController) {
    const running = await this.database
      .updateTable("ai_runs")
      .set({ seen_at: new Date(this.ground.now()) })
      .where("id", "=", id)
      .where("state", "=", "running")
      .returning("id")
      .executeTakeFirst()
      .catch(() => ({ id }));
    if (!running) controller.abort(cancelled());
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
        if (run.seen_at.getTime() < this.ground.now() - isLostAfterMs) throw failed();
        await new Promise((resolve) => setTimeout(resolve, second));
      }
    } catch (error) {
      text.fail(error);
    }
  }
}
