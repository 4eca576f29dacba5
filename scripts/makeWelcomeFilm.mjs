import { writeFileSync } from "node:fs";
import symbols from "@iconify-json/material-symbols/icons.json" with { type: "json" };
import { chromium } from "@playwright/test";
import { createElement } from "react";
import { renderToStaticMarkup } from "react-dom/server";
import { createServer } from "vite";
import { findChromium } from "./ensureTools.mjs";

// Generates the film that new learners see first: node scripts/makeWelcomeFilm.mjs. Study cards appear, are
// learned one by one, and become the app's mascot. There are no words in it, so it works in every language.
const file = "src/app/start/welcome.mp4";
const seconds = 5;
const rate = 30;
const [width, height] = [720, 1280];
/**
 * Encoding changes this to the background colour of `.welcome-video`, so that the film's edges are invisible.
 */
const background = "#dcf3ec";

const clamp = (value) => Math.min(Math.max(value, 0), 1);
const soft = (share) => 1 - (1 - share) ** 3;
const smooth = (share) => share * share * (3 - 2 * share);
/** Overshoots a little, and comes back. */
const springy = (share) => 1 + 2.7 * (share - 1) ** 3 + 1.7 * (share - 1) ** 2;
/** The progress of a movement, from 0 to 1. */
const progressOf = (time, from, lasts, ease = soft) => ease(clamp((time - from) / lasts));

/** Everything uses the coordinates of the mascot, whose body is a study card. */
const card = 'x="64" y="70" width="112" height="142" rx="26"';
const middle = "120px 141px";

const subjects = [
  { icon: "translate-rounded", colour: "#6366f1", green: "#1fa56c", angle: -42, lift: 44 },
  { icon: "music-note-rounded", colour: "#f59e0b", green: "#34c788", angle: -14, lift: 76 },
  { icon: "public", colour: "#0891b2", green: "#27b777", angle: 14, lift: 76 },
  { icon: "palette", colour: "#9333ea", green: "#159a63", angle: 42, lift: 44 },
];
const times = { cards: 0.4, learnt: 1.25, gathered: 2.35, grown: 2.7 };

/** The cards behind the mascot's. Each one turns over when it is learned, and is green from then on. */
function hand(time) {
  const gathered = progressOf(time, times.gathered, 0.4, smooth);
  if (gathered === 1) return "";
  return subjects
    .map(({ icon, colour, green, angle, lift }, index) => {
      const dealt = progressOf(time, times.cards + index * 0.08, 0.6, springy) * (1 - gathered);
      const turned = progressOf(time, times.learnt + index * 0.18, 0.42, smooth);
      const jump = 12 * Math.sin(Math.PI * turned);
      const isLearnt = turned > 0.5;
      return `<g style="transform-origin: 120px 262px; transform: rotate(${angle * dealt}deg) translateY(${-lift * dealt - jump}px)">
        <g style="transform-origin: ${middle}; transform: scaleX(${Math.abs(Math.cos(Math.PI * turned))})">
          <rect ${card} fill="${isLearnt ? green : colour}"/>
          <g color="#fff" transform="translate(96 80) scale(2)">${symbols.icons[isLearnt ? "check-rounded" : icon].body}</g>
        </g>
      </g>`;
    })
    .join("");
}

/** The particles that fly from the mascot's head once it has grown. */
function burst(time) {
  const share = progressOf(time, times.grown + 0.1, 1);
  if (share === 0 || share === 1) return "";
  return Array.from({ length: 12 }, (_, index) => {
    const angle = Math.PI * (1.06 + (0.88 * (index + 0.5)) / 12);
    const away = 60 + (62 + 22 * (index % 3)) * share;
    const [x, y] = [120 + away * Math.cos(angle), 96 + away * Math.sin(angle) + 26 * share * share];
    const size = (index % 3 === 0 ? 9 : 6) * (1 - smooth(share));
    return `<circle cx="${x}" cy="${y}" r="${size}" fill="${["#f59e0b", "#6366f1", "#22b573", "#0891b2"][index % 4]}"/>`;
  }).join("");
}

/** Styles that animate the parts of the mascot, in the order in which they are drawn. */
function life(time) {
  const part = (index, style) => `.mascot .sprout-float > :nth-child(${index}) { ${style} }`;
  const grow = (from) => progressOf(time, times.grown + from, 0.45, springy);
  const blink = Math.abs(time - 4.15) < 0.09 ? 0.1 : 1;
  const face = progressOf(time, times.grown + 0.25, 0.3);
  const book = progressOf(time, times.grown + 0.5, 0.45, springy);
  const own = "transform-box: fill-box; transform-origin: center;";
  return [
    ".mascot .sprout-grow { transform-box: fill-box; transform-origin: var(--root); }",
    ...[0, 0.12, 0.22].map(
      (from, index) => `.mascot .sprout-grow:nth-child(${index + 1}) { transform: scale(${grow(from)}); }`,
    ),
    part(1, `opacity: ${progressOf(time, times.grown, 0.2)}`),
    part(5, `opacity: ${face}`),
    part(6, `opacity: ${face}`),
    part(7, `${own} transform: scaleY(${face * blink})`),
    part(8, `${own} transform: scale(${face})`),
    ...[9, 10, 11, 12].map((index) =>
      part(index, `transform-origin: 120px 190px; transform: scaleX(${book}); opacity: ${book > 0 ? 1 : 0}`),
    ),
    part(13, `${own} transform: scale(${grow(0.6)})`),
    part(14, `${own} transform: scale(${grow(0.6)})`),
  ].join("\n");
}

function picture(time, mascot) {
  const near = 1.62 + 0.8 * progressOf(time, times.gathered + 0.1, 0.9, smooth);
  const squash =
    0.1 * Math.sin(Math.PI * progressOf(time, times.gathered + 0.2, 0.3, smooth)) -
    0.05 * Math.sin(Math.PI * clamp((time - times.grown) / 0.4));
  const bob = -5 * Math.sin(Math.PI * clamp((time - 3.7) / 1.3));
  const lines = [72, 46, 60].map(
    (length, index) =>
      `<rect x="84" y="${118 + index * 22}" width="${length}" height="10" rx="5" fill="#d3e9df"/>`,
  );
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">
    <style>${life(time)}</style>
    <rect width="100%" height="100%" fill="${background}"/>
    <g transform="translate(${width / 2} 530) scale(${near}) translate(-120 -141)">
      <circle cx="120" cy="132" r="${148 * progressOf(time, 0, 0.8) - 16 * progressOf(time, times.gathered, 0.8, smooth)}" fill="#fff" opacity=".5"/>
      <g style="transform-origin: ${middle}; transform: scale(${progressOf(time, 0.05, 0.5, springy)})">
        ${burst(time)}
        <g style="transform: translateY(${bob}px)">${hand(time)}</g>
        <g style="transform-origin: 120px 212px; transform: translateY(${bob}px) scale(${1 + squash / 2}, ${1 - squash})">
          <g class="mascot">${mascot}</g>
          <g opacity="${1 - progressOf(time, times.gathered, 0.3)}">${lines.join("")}</g>
        </g>
      </g>
    </g>
  </svg>`;
}

const vite = await createServer({
  server: { middlewareMode: true, ws: false },
  appType: "custom",
  logLevel: "error",
});
const { ReadingSprout } = await vite.ssrLoadModule("/src/app/start/ReadingSprout.tsx");
const mascot = renderToStaticMarkup(createElement(ReadingSprout)).replace(
  "<svg ",
  '<svg width="240" height="240" overflow="visible" ',
);
await vite.close();

const browser = await chromium.launch({ executablePath: findChromium() });
const page = await browser.newPage();
// Browsers only encode videos on pages from https.
await page.route("https://film.test/", (route) =>
  route.fulfill({ contentType: "text/html", body: "<canvas></canvas>" }),
);
await page.goto("https://film.test/");
await page.addScriptTag({ path: "node_modules/mediabunny/dist/bundles/mediabunny.cjs" });
const pictures = Array.from({ length: seconds * rate }, (_, index) => picture(index / rate, mascot));
const film = await page.evaluate(
  async ({ pictures, rate, width, height }) => {
    const { BufferTarget, CanvasSource, Mp4OutputFormat, Output } = window.Mediabunny;
    const canvas = Object.assign(document.querySelector("canvas"), { width, height });
    const output = new Output({
      format: new Mp4OutputFormat({ fastStart: "in-memory" }),
      target: new BufferTarget(),
    });
    const source = new CanvasSource(canvas, {
      codec: "avc",
      // The baseline profile, which every phone can play.
      fullCodecString: "avc1.42001f",
      bitrate: 420_000,
      keyFrameInterval: 10,
      latencyMode: "quality",
    });
    output.addVideoTrack(source, { frameRate: rate });
    await output.start();
    for (const [index, text] of pictures.entries()) {
      const image = new Image();
      image.src = `data:image/svg+xml,${encodeURIComponent(text)}`;
      await image.decode();
      canvas.getContext("2d").drawImage(image, 0, 0);
      await source.add(index / rate, 1 / rate);
    }
    await output.finalize();
    return Array.from(new Uint8Array(output.target.buffer));
  },
  { pictures, rate, width, height },
);
await browser.close();
writeFileSync(file, Buffer.from(film));
console.log(`${file}: ${Math.round(film.length / 1024)} kB`);
