import { createECDH, randomBytes } from "node:crypto";
import { createServer, type Server } from "node:http";
import { createRequire } from "node:module";
import type { AddressInfo } from "node:net";
import { expect, test } from "@playwright/test";
import { fillCollection } from "./fillCollection";

test.use({ permissions: ["notifications"], serviceWorkers: "allow" });

const ece = createRequire(import.meta.url)("http_ece");
const keys = createECDH("prime256v1");
keys.generateKeys();
const auth = randomBytes(16).toString("base64url");

/** Replaces the push service of the browser's vendor, which this machine cannot reach. */
let pushService: Server | undefined;
test.afterEach(() => void pushService?.close());

test("a learner is reminded at the chosen minute, and a tap opens today's cards", async ({
  context,
  baseURL,
}) => {
  const received: string[] = [];
  pushService = createServer(async (request, response) => {
    const parts: Buffer[] = [];
    for await (const part of request) parts.push(part as Buffer);
    const options = { version: "aes128gcm", privateKey: keys, authSecret: auth };
    received.push(ece.decrypt(Buffer.concat(parts), options).toString());
    response.writeHead(201).end();
  });
  await new Promise<void>((resolve) => pushService!.listen(0, "127.0.0.1", resolve));
  const endpoint = `http://127.0.0.1:${(pushService.address() as AddressInfo).port}/phone`;
  await context.addInitScript(
    (subscription) => {
      localStorage.setItem("preference.has_completed_card_onboarding", "true");
      let current: PushSubscription | null = null;
      PushManager.prototype.getSubscription = async () => current;
      PushManager.prototype.subscribe = async () => {
        current = {
          toJSON: () => subscription,
          unsubscribe: async () => true,
        } as unknown as PushSubscription;
        return current;
      };
    },
    { endpoint, keys: { p256dh: keys.getPublicKey("base64url"), auth } },
  );
  // Without due cards, the server sends no reminder.
  await fillCollection(context, baseURL!, [
    [
      `INSERT INTO notes (id, guid, mid, mod, usn, tags, flds, sfld, csum, flags, data)
       VALUES (1, 'note', 1600000000000, 0, -1, '', 'word' || char(31) || 'meaning', 'word', 0, 0, '')`,
    ],
    [
      `INSERT INTO cards (id, nid, did, ord, mod, usn, type, queue, due, ivl, factor, reps, lapses, left, odue, odid, flags, data)
       VALUES (1, 1, 1, 0, 0, -1, 0, 0, 1, 0, 0, 0, 0, 0, 0, 0, 0, '')`,
    ],
  ]);
  const page = await context.newPage();
  await page.goto("/");
  await page.getByRole("button", { name: "Me", exact: true }).tap();
  await page.getByRole("button", { name: "Settings" }).tap();
  await page.getByText("Every day at 08:00").tap();
  // In the phone's time zone. The server must have received the time before its minute begins.
  const soon = new Date(Date.now() + 90_000)
    .toLocaleTimeString("en-GB", { timeZone: "Asia/Shanghai" })
    .slice(0, 5);
  await page.getByLabel("Time", { exact: true }).fill(soon);
  await page.getByRole("button", { name: "Confirm" }).tap();
  const reminder = page.getByRole("switch", { name: "Study Reminder" });
  await reminder.tap();
  await expect(reminder).toBeChecked();
  await expect.poll(() => received.length, { timeout: 150_000 }).toBe(1);

  const devtools = await context.newCDPSession(page);
  const firstRegistrationId = new Promise<string>((resolve) =>
    devtools.on("ServiceWorker.workerRegistrationUpdated", ({ registrations: [first] }) =>
      resolve(first!.registrationId),
    ),
  );
  await devtools.send("ServiceWorker.enable");
  const [worker] = context.serviceWorkers();
  const readNotifications = () =>
    worker!.evaluate(async () => {
      const { registration } = self as unknown as { registration: ServiceWorkerRegistration };
      return (await registration.getNotifications()).map(({ title, body }) => [title, body]);
    });
  const registrationId = await firstRegistrationId;
  // Chromium may drop the first notification while it checks what is on the screen. The next one replaces it.
  await expect(async () => {
    await devtools.send("ServiceWorker.deliverPushMessage", {
      origin: new URL(page.url()).origin,
      registrationId,
      data: received[0]!,
    });
    await expect
      .poll(readNotifications, { timeout: 3000 })
      .toEqual([["Study Reminder", "Cards are waiting for you today. Keep your streak going!"]]);
  }).toPass({ timeout: 60_000 });
  // Headless Chromium shows no notifications, so the tap is simulated.
  await worker!.evaluate(`(async () => {
    const [notification] = await registration.getNotifications();
    dispatchEvent(new NotificationEvent("notificationclick", { notification }));
  })()`);
  await expect(page.getByText("1 / 1")).toBeVisible();
});
