const digits = "零一二三四五六七八九";
const places = ["", "十", "百", "千"];

/** Figure by figure, as years and telephone numbers are read. */
const spell = (figures: string) => figures.replace(/\d/g, (digit) => digits[Number(digit)]!);

/** Up to eight figures. */
function sayWhole(figures: string): string {
  const number = String(Number(figures));
  if (number === "0") return "零";
  let said = "";
  let hasGap = false;
  for (const [index, digit] of [...number].entries()) {
    const left = number.length - 1 - index;
    if (digit !== "0") said += (hasGap ? "零" : "") + digits[Number(digit)]! + places[left % 4]!;
    hasGap = digit === "0" && left !== 4;
    if (left === 4) said += "万";
  }
  return said.replace(/^一十/, "十").replace(/(?<!十)二(?=[千万])/g, "两");
}

const say = (number: string) => {
  const [whole = "", fraction] = number.replaceAll(",", "").split(".");
  // A nought in front, or more figures than anybody counts: a code.
  const isCode = whole.length > 8 || /^0\d/.test(whole);
  const said = isCode ? spell(whole) : sayWhole(whole);
  return fraction ? `${said}点${spell(fraction)}` : said;
};

const numbers = String.raw`\d{1,3}(?:,\d{3})+(?:\.\d+)?|\d+(?:\.\d+)?`;

/** Writes out the numbers of a Chinese text as people say them. */
export const sayChineseNumbers = (text: string): string =>
  text
    .replace(/(?<!\d)\d{4}(?=\s*年(?!级))/g, spell)
    .replace(/(?<!\d)(\d{1,2}):([0-5]\d)(?!\d)/g, (_, hour: string, minute: string) => {
      const minutes = minute === "00" ? "" : `${minute.startsWith("0") ? "零" : ""}${sayWhole(minute)}分`;
      return `${sayWhole(hour)}点${minutes}`;
    })
    .replace(new RegExp(`(${numbers})\\s*[%％]`, "g"), (_, number: string) => `百分之${say(number)}`)
    .replace(/(?<![\d.])2(?=[个位次种天只条张本块件](?!月))/g, "两")
    .replace(new RegExp(numbers, "g"), say);
