import { fieldSeparator } from "../core/db/AnkiNote";
import { connectDatabase } from "../core/db/device/connectDatabase";
import { notetypeStatements } from "../core/db/notetypes/notetypeStatements";
import { stockNotetypeForKind } from "../core/db/setup/buildStockNotetypes";
import { deviceMediaStore } from "../platform/MediaStore";
import { galleryMedia } from "./galleryMedia";
import { sampleCards } from "./sampleCards";

const words =
  `abate 减弱|aberrant 异常的|abscond 潜逃|acumen 敏锐|adamant 坚定不移的|admonish 告诫|adroit 灵巧的|aesthetic 审美的|aggregate 总计|alacrity 欣然|ambivalent 矛盾的|ameliorate 改善|anachronism 时代错误|analogous 类似的|antipathy 反感|apathy 冷漠|appease 安抚|arcane 神秘的|arduous 艰巨的|artless 朴实的|ascetic 苦行的|assuage 缓和|audacious 大胆的|austere 朴素的|banal 平庸的|belie 掩饰|benign 和善的|bolster 支持|bombastic 夸夸其谈的|burgeon 迅速成长|candid 坦率的|capricious 反复无常的|castigate 严惩|caustic 刻薄的|chicanery 诡计|coalesce 合并|cogent 令人信服的|commensurate 相称的|compendium 概要|conciliatory 调解的|condone 宽恕|connoisseur 鉴赏家|contentious 有争议的|converge 会聚|convoluted 错综复杂的|craven 懦弱的|daunt 使气馁|decorum 礼节|deference 尊重|delineate 描绘`
    .split("|")
    .map((line) => line.split(" ") as [string, string]);

const day = 86_400;
const now = Math.floor(Date.now() / 1000);

/**
 * Fills the browser's collection for manual tests: a few decks with every kind of card. Open /fill.html on
 * the development server once, then close it, since only one tab can use the collection.
 */
async function fill() {
  const [samples, device] = [galleryMedia(), deviceMediaStore()];
  for (const name of await samples.names()) await device.write(name, (await samples.read(name))!);
  const database = connectDatabase(
    () => new Worker(new URL("../app/collectionWorker.ts", import.meta.url), { type: "module" }),
  );
  await database.runInDatabaseTransaction(async (transaction) => {
    const decks = ["GRE 核心词汇", "每种卡片 · Every kind", "法语::动词", "法语::名词"];
    await transaction.runStatements(
      "INSERT INTO decks (id, name, mtime_secs, usn, common, kind) VALUES (?, ?, ?, -1, x'', x'')",
      [...decks, "法语"].map((name, index) => [100 + index, name, now]),
    );
    const basic = stockNotetypeForKind(1);
    const notes: [number, number, string][] = [];
    const cards: (number | string)[][] = [];
    const add = (
      mid: number,
      flds: readonly string[],
      did: number,
      ord: number,
      state = [0, 0, notes.length, 0],
    ) => {
      const id = 10_000 + notes.length;
      notes.push([id, mid, flds.join(fieldSeparator)]);
      cards.push([id, id, did, ord, ...state]);
    };
    for (const [index, [word, meaning]] of words.entries()) {
      const due = now + (index - 20) * day;
      const state = index < 15 ? [0, 0, index, 0] : [2, 2, due, 10 + index];
      add(basic.id, [`<b>${word}</b>`, meaning], 100, 0, state);
    }
    for (const { notetype, flds, ord } of sampleCards) {
      if (!notetype.preventDeletion)
        for (const { sql, params } of notetypeStatements(notetype, { now: now * 1000 }))
          await transaction.runStatement(sql, params);
      add(notetype.id, flds, 101, ord);
    }
    for (const [french, meaning] of [
      ["aller", "去"],
      ["venir", "来"],
      ["savoir", "知道"],
      ["pouvoir", "能够"],
    ])
      add(basic.id, [french!, meaning!], 102, 0);
    add(basic.id, ["la maison", "房子"], 103, 0);
    await transaction.runStatements(
      `INSERT INTO notes (id, guid, mid, mod, usn, tags, flds, sfld, csum, flags, data)
       VALUES (?1, 'sample' || ?1, ?2, ${now}, -1, 'GRE core', ?3, ?3, 0, 0, '')`,
      notes,
    );
    await transaction.runStatements(
      `INSERT INTO cards (id, nid, did, ord, mod, usn, type, queue, due, ivl, factor, reps, lapses, left, odue, odid, flags, data)
       VALUES (?, ?, ?, ?, 0, -1, ?, ?, ?, ?, 2500, 3, 0, 0, 0, 0, 0, '')`,
      cards,
    );
    await transaction.runStatements(
      "INSERT INTO revlog (id, cid, ease, ivl, last_ivl, time, type) VALUES (?, ?, ?, ?, ?, ?, ?)",
      reviewsOfYear(),
    );
  });
}

/** Returns a year of reviews, with better and worse weeks, and most of them in the morning. */
function reviewsOfYear(): number[][] {
  const reviews: number[][] = [];
  for (let ago = 0; ago < 380; ago += 1) {
    const count = ago > 30 && ago % 17 < 3 ? 0 : Math.round(28 + 22 * Math.sin(ago / 9) + (ago % 5) * 4);
    for (let index = 0; index < count; index += 1) {
      const mixed = (ago * 31 + index * 17) % 100;
      const hour = mixed < 60 ? 7 + (index % 3) : 12 + (index % 10);
      const lastIvl = index % 6 === 0 ? 0 : 1 + ((ago * 7 + index * 13) % 160);
      const forgets = (ago * 37 + index * 53) % 100 < 4 + lastIvl / 9 + Math.abs(hour - 8);
      const ease = forgets ? 1 : mixed % 10 === 0 ? 2 : mixed % 7 === 0 ? 4 : 3;
      const moment = new Date((now - ago * day) * 1000).setHours(hour, index, 0, index);
      if (moment > now * 1000) continue;
      const type = lastIvl === 0 ? 0 : index % 11 === 0 ? 2 : 1;
      reviews.push([
        moment,
        10_015 + (index % 35),
        ease,
        lastIvl * 2 + 1,
        lastIvl,
        9000 / ease + mixed * 40,
        type,
      ]);
    }
  }
  return reviews;
}

const state = document.getElementById("state")!;
fill().then(
  () => (state.textContent = "done"),
  (error) => (state.textContent = String(error)),
);
