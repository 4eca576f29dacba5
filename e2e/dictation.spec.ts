import { expect, type Page, test } from "@playwright/test";

const button = (page: Page, name: string | RegExp) => page.getByRole("button", { name, exact: true });

/** Says a sentence as soon as the scripted recogniser of the phone listens; gives the language that it expects. */
const say = async (page: Page, sentence: string): Promise<string> => {
  const heard = await page.waitForFunction(
    (sentence) => (window as unknown as { hear(text: string): string | undefined }).hear(sentence),
    sentence,
  );
  return (await heard.jsonValue())!;
};

test.beforeEach(({ context }) =>
  context.addInitScript(() => {
    localStorage.setItem("preference.has_completed_card_onboarding", "true");
    // A headless browser has the interface of a recogniser and nobody behind it. This one repeats itself as phones do.
    let current: ScriptedRecognition | undefined;
    class ScriptedRecognition extends EventTarget {
      lang = "";
      start() {
        this.tell("start");
        current = this;
      }
      stop() {
        current = undefined;
        this.tell("end");
      }
      abort() {}
      tell(name: string, more = {}) {
        queueMicrotask(() => this.dispatchEvent(Object.assign(new Event(name), more)));
      }
    }
    Object.assign(window, {
      webkitSpeechRecognition: ScriptedRecognition,
      SpeechRecognition: ScriptedRecognition,
      hear(sentence: string) {
        if (!current) return undefined;
        const { lang } = current;
        const words = sentence.split(" ");
        const results = words.map((_, index) => [{ transcript: words.slice(0, index + 1).join(" ") }]);
        current.tell("result", { results });
        current.stop();
        return lang;
      },
    });
  }),
);

async function openEditor(page: Page) {
  await page.goto("/");
  await button(page, "Library").tap();
  await page.getByRole("radio", { name: "Cards" }).tap();
  await button(page, "New Card").tap();
  const front = page.getByRole("textbox", { name: "Front", exact: true });
  await expect(front).toBeFocused();
  return front;
}

test("a card is dictated with the phone's own recogniser: a pause, another language, and all of it arrives", async ({
  page,
}) => {
  const front = await openEditor(page);
  await page.keyboard.type("First:");
  await button(page, "Voice Input").tap();
  const sheet = page.getByRole("dialog");
  await expect(sheet.getByText("Speech may leave your phone")).toBeVisible();
  await button(page, "OK, start dictation").tap();
  await expect(sheet.getByText("Listening")).toBeVisible();
  await say(page, "how are you");
  await expect(sheet.getByText("how are you")).toBeVisible();
  await say(page, "fine thanks");
  await button(page, "Pause").tap();
  await expect(sheet.getByRole("textbox")).toHaveValue("how are you fine thanks");
  await button(page, "Go on").tap();
  await expect(sheet.getByText("Listening")).toBeVisible();
  await say(page, "and you");

  await button(page, /This phone's own, English/).tap();
  await button(page, /This phone's own, Chinese/).tap();
  expect(await say(page, "很好")).toBe("zh-CN");
  await button(page, "Done, fill in").tap();
  await expect(front).toHaveText("First: how are you fine thanks and you很好");
});
