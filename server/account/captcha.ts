import { randomUUID } from "node:crypto";
import { setImmediate as yieldToEventLoop } from "node:timers/promises";
import { accountCodes } from "../../src/core/net/contract/account";
import { generateCaptcha, verifyCaptcha } from "../../src/core/net/contract/captcha";
import type { Text } from "../../src/core/text/Text";
import type { Api } from "../core/Api";
import { Refusal, tooManyRequests } from "../core/Refusal";
import { exceedsRateLimit } from "../core/rateLimit";
import type { ServerContext } from "../core/ServerFeature";
import { currentCaller } from "../queue/currentCaller";
import { FairQueue } from "../queue/FairQueue";
import { drawPuzzle } from "./drawPuzzle";
import { encodePng } from "./encodePng";
import type { AccountTables } from "./tables";

const validMs = 5 * 60_000;
/** Enough for a school behind one address. Drawing a puzzle takes as long as a hundred other requests. */
const puzzlesAnHour = { network: 5000 };
/** One puzzle at a time, so that other requests run in between. */
const drawingQueue = new FairQueue(1);
/** The largest distance between tile and gap, in pixels of the picture. */
const tolerance = 6;

const texts = {
  needed: { zh: "请先完成人机验证", en: "Please complete the picture puzzle first" },
  expired: { zh: "验证已过期，请重新登录", en: "This check has expired. Please log in again." },
  tooMany: { zh: "尝试次数过多，请稍后再试", en: "Too many attempts. Please try again later." },
  missed: { zh: "没有对准，请再试一次", en: "Not quite in place. Please try again." },
} satisfies Record<string, Text>;

const expired = () => new Refusal(accountCodes.captchaNeeded, texts.expired);

interface SuspiciousLogin {
  readonly context: ServerContext<AccountTables>;
  readonly name: string;
}

/** Returns the refusal of a suspicious login. Its `captcha_token` allows any number of puzzles for a time. */
export async function askForCaptcha({
  context: { database, now },
  name: username,
}: SuspiciousLogin): Promise<Refusal> {
  // Each token is stored until it expires, and scripts would request thousands.
  if (await exceedsRateLimit("logins with a captcha", { database, now: now(), limit: puzzlesAnHour }))
    return tooManyRequests(texts.tooMany);
  const key = randomUUID();
  await database
    .insertInto("captchas")
    .values({ key, username, tile_x: null, ticket: null, expires_at: new Date(now() + validMs) })
    .execute();
  return new Refusal(accountCodes.captchaNeeded, texts.needed, {
    data: { captcha_required: true, captcha_token: key },
  });
}

/** Redeems the ticket of a captcha that was solved for this username. False if it is unknown or expired. */
export async function redeemCaptchaTicket(
  { database, now }: ServerContext<AccountTables>,
  { ticket, username }: { ticket: string; username: string },
): Promise<boolean> {
  const redeemed = await database
    .deleteFrom("captchas")
    .where("ticket", "=", ticket)
    .where("username", "=", username)
    .where("expires_at", ">", new Date(now()))
    .returning("key")
    .executeTakeFirst();
  return redeemed !== undefined;
}

export function serveCaptcha(api: Api, { database, now }: ServerContext<AccountTables>) {
  const findDemand = (token: string) =>
    database
      .selectFrom("captchas")
      .select("username")
      .where("key", "=", token)
      .where("tile_x", "is", null)
      .where("expires_at", ">", new Date(now()))
      .executeTakeFirst();

  api.handle(generateCaptcha, async ({ captcha_token }) => {
    const demand = await findDemand(captcha_token);
    if (!demand) throw expired();
    if (await exceedsRateLimit("puzzles", { database, now: now(), limit: puzzlesAnHour }))
      throw tooManyRequests(texts.tooMany);
    const { tileX, tileY, tileSize, background, tile } = await drawingQueue.run(currentCaller(), async () => {
      await yieldToEventLoop();
      return drawPuzzle();
    });
    const key = randomUUID();
    await database
      .insertInto("captchas")
      .values({
        key,
        username: demand.username,
        tile_x: tileX,
        ticket: null,
        expires_at: new Date(now() + validMs),
      })
      .execute();
    // `tileX` is the solution, so it is not sent.
    return {
      key,
      image: encodePng(background).toString("base64"),
      tile: encodePng(tile).toString("base64"),
      tile_y: tileY,
      tile_width: tileSize,
      tile_height: tileSize,
    };
  });

  api.handle(verifyCaptcha, async ({ key, captcha_token, points }, { language }) => {
    if (!(await findDemand(captcha_token))) throw expired();
    // The puzzle is deleted before the check: it allows only one attempt.
    const puzzle = await database
      .deleteFrom("captchas")
      .where("key", "=", key)
      .where("ticket", "is", null)
      .where("expires_at", ">", new Date(now()))
      .returning(["username", "tile_x"])
      .executeTakeFirst();
    if (!puzzle || puzzle.tile_x === null) throw expired();
    const x = Number(points.split(",")[0]);
    if (Math.abs(x - puzzle.tile_x) > tolerance) return { passed: false, message: texts.missed[language] };
    const ticket = randomUUID();
    await database
      .insertInto("captchas")
      .values({ ...puzzle, key: randomUUID(), ticket, expires_at: new Date(now() + validMs) })
      .execute();
    return { passed: true, ticket };
  });
}
