import { renderToStaticMarkup } from "react-dom/server";
import { expect, it } from "vitest";
import { MarkdownText } from "./MarkdownText";

it("shows a stranger's text without HTML, web pictures and script links", () => {
  const page = renderToStaticMarkup(
    <MarkdownText>
      {
        "<img src=x onerror=alert(1)> <b>b</b>\n\n![cat](https://spy.example/me) [run](javascript:alert(1)) [go](https://a.example)"
      }
    </MarkdownText>,
  );
  expect(page).not.toMatch(/<img|<b>|javascript|spy/);
  expect(page).toContain('<a href="https://a.example/" target="_blank" rel="noopener noreferrer">go</a>');
});
