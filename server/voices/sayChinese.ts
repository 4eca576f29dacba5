const digits = "零一二三四五六七八九";
const places = ["", "十", "百", "千"];

/** Reads a number digit by digit, as years and telephone numbers. */
const spell = (figures: string) => figures.replace(/\d/g, (digit) => digits[Number(digit)]!);

/** Reads a whole number of up to eight digits. */
function sayWhole(figures: string): string {
  const number = String(Number(figures));
  if (number === "0") return "零";
  let words = "";
  let hasGap = false;
  for (const [index, digit] of [...number].entries()) {
    const place = number.length - 1 - index;
    if (digit !== "0") words += (hasGap ? "零" : "") + digits[Number(digit)]! + places[place % 4]!;
    hasGap = digit === "0" && place !== 4;
    if (place === 4) words += "万";
  }
  return words.replace(/^一十/, "十").replace(/(?<!十)二(?=[千万])/g, "两");
}

const sayNumber = (number: string) => {
  const [whole = "", fraction] = number.replaceAll(",", "").split(".");
  // A number with a leading zero, or of more than eight digits, is a code.
  const isCode = whole.length > 8 || /^0\d/.test(whole);
  const words = isCode ? spell(whole) : sayWhole(whole);
  return fraction ? `${words}点${spell(fraction)}` : words;
};

const numbers = String.raw`\d{1,3}(?:,\d{3})+(?:\.\d+)?|\d+(?:\.\d+)?`;

/** Symbols that eSpeak reads in English, or skips. */
const signs: readonly (readonly [RegExp, string])[] = [
  [/(?<=\d)\s*[–~～]\s*(?=\d)/g, "到"],
  [/(?<![\d年月日号])[-−](?=\d)/g, "负"],
  [/℃/g, "摄氏度"],
  [/\s*[/→]\s*/g, "、"],
  [/×/g, "乘"],
  [/÷/g, "除以"],
  [/(?<=\d\s*)\+(?=\s*\d)/g, "加"],
  [/=/g, "等于"],
  [/≈/g, "约等于"],
];

const year = String.raw`(?:1\d|20)\d\d`;

/** Replaces the numbers and symbols of a Chinese text with the words that people say. */
export function sayChinese(text: string): string {
  const withYears = text
    .replace(/[０-９％：＝＋￥／]/g, (wide) => wide.normalize("NFKC"))
    .replace(/(?<!\d)(\d{4})-0?(\d{1,2})-0?(\d{1,2})(?!\d)/g, "$1年$2月$3日")
    // A range goes to a larger number. Scores and telephone numbers have hyphens, too.
    .replace(/(?<![\d-])([1-9]\d{0,3})-(\d{1,4})(?![\d-])/g, (found, from: string, to: string) =>
      Number(from) < Number(to) ? `${from}到${to}` : found,
    )
    .replace(new RegExp(`(?<!\\d)${year}到${year}(?!\\d)`, "g"), spell)
    .replace(/(?<!\d)\d{4}(?=\s*年(?!级))/g, spell);
  return signs
    .reduce((spokenText, [sign, word]) => spokenText.replace(sign, word), withYears)
    .replace(/(?<!\d)(\d{1,2}):([0-5]\d)(?!\d)/g, (_, hour: string, minute: string) => {
      const minutes = minute === "00" ? "" : `${minute.startsWith("0") ? "零" : ""}${sayWhole(minute)}分`;
      return `${sayWhole(hour)}点${minutes}`;
    })
    .replace(new RegExp(`¥\\s*(${numbers})`, "g"), "$1元")
    .replace(new RegExp(`(${numbers})\\s*%`, "g"), (_, number: string) => `百分之${sayNumber(number)}`)
    .replace(/(?<![\d.])2(?=[个位次天种只条张本块件])/g, "两")
    .replace(new RegExp(numbers, "g"), sayNumber);
}
