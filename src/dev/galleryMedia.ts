import { type MediaStore, memoryMediaStore } from "../platform/MediaStore";

const svg = (width: number, height: number, content: string) =>
  new Blob(
    [
      `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}" font-family="sans-serif">${content}</svg>`,
    ],
    { type: "image/svg+xml" },
  );

const lake = svg(
  900,
  560,
  `<defs><linearGradient id="sky" y2="1"><stop stop-color="#7cc4f0" offset="0"/><stop stop-color="#fde7c8" offset="1"/></linearGradient></defs>
  <rect width="900" height="560" fill="url(#sky)"/><circle cx="690" cy="150" r="46" fill="#fff3d6"/>
  <path d="M0 360 190 150l120 130 130-190 240 270z" fill="#5b7a99"/><path d="m380 175 60-85 62 90-40-14-26 20z" fill="#f5f8fb"/>
  <path d="M0 360h900v200H0z" fill="#3f7f9c"/><path d="M0 360h900v34H0z" fill="#2f6b4f"/><path d="M120 460h300M500 500h260M260 525h180" stroke="#8fc1d4" stroke-width="6"/>`,
);

const flower = svg(
  800,
  600,
  `<rect width="800" height="600" fill="#fbfaf5"/><path d="M400 590V330" stroke="#4d8f52" stroke-width="16"/>
  <path d="M400 500c60-70 130-70 170-60-20 60-90 90-170 80" fill="#6fb56f"/>
  <path d="M400 350C250 330 210 220 250 130c80 20 140 100 150 220M400 350c150-20 190-130 150-220-80 20-140 100-150 220M400 350c-60-90-50-210 0-270 50 60 60 180 0 270" fill="#f39ab5" stroke="#d76a8d" stroke-width="4"/>
  <g fill="none" stroke="#333" stroke-width="2"><path d="M545 180h95M420 120l150-60M570 470h90M330 420h-70l60-80"/></g>
  <g font-size="30" fill="#222"><text x="650" y="190">petal</text><text x="580" y="66">stamen</text><text x="670" y="480">leaf</text><text x="150" y="430">sepal</text></g>`,
);

const flag = (colour: string) =>
  svg(48, 32, `<rect width="48" height="32" rx="4" fill="${colour}"/><path d="M0 11h48v10H0z" fill="#fff"/>`);

/** A short tone, rising or falling. */
function tone(from: number, to: number): Blob {
  const rate = 8000;
  const length = rate * 0.6;
  const samples = Uint8Array.from({ length }, (_, index) => {
    const part = index / length;
    const angle = 2 * Math.PI * (from + ((to - from) * part) / 2) * (index / rate);
    return 128 + 90 * Math.sin(angle) * (1 - part);
  });
  const header = new DataView(new ArrayBuffer(44));
  const write = (offset: number, text: string) => {
    for (const [index, letter] of [...text].entries()) header.setUint8(offset + index, letter.charCodeAt(0));
  };
  write(0, "RIFF");
  header.setUint32(4, 36 + length, true);
  write(8, "WAVEfmt ");
  header.setUint32(16, 16, true);
  header.setUint16(20, 1, true);
  header.setUint16(22, 1, true);
  header.setUint32(24, rate, true);
  header.setUint32(28, rate, true);
  header.setUint16(32, 1, true);
  header.setUint16(34, 8, true);
  write(36, "data");
  header.setUint32(40, length, true);
  return new Blob([header, samples], { type: "audio/wav" });
}

export const galleryFiles = {
  "_write.js": new Blob(["function write(text) { document.getElementById('written').textContent = text; }"]),
  "lake.svg": lake,
  "flower parts.svg": flower,
  "red.svg": flag("#d33a3a"),
  "blue.svg": flag("#2f62c9"),
  "rise.wav": tone(330, 660),
  "resilient.mp3": tone(330, 660),
  "fall.wav": tone(660, 330),
};

export const galleryMedia = (): MediaStore => memoryMediaStore(galleryFiles);
