import { expect, test } from "vitest";
import { sayChineseNumbers } from "./chineseNumbers";

test.each([
  ["2024年5月16日 8:05", "二零二四年五月十六日 八点零五分"],
  ["12.50元，涨了30%", "十二点五零元，涨了百分之三十"],
  ["101、1010、20002、1,234", "一百零一、一千零一十、两万零二、一千二百三十四"],
  ["120000 和 100200", "十二万 和 十万零二百"],
  ["2个苹果，12个梨，2月，2年级", "两个苹果，十二个梨，二月，二年级"],
  ["电话 13800138000，区号 0571", "电话 一三八零零一三八零零零，区号 零五七一"],
])("%s is read as people say it", (text, said) => {
  expect(sayChineseNumbers(text)).toBe(said);
});
