import type { Language, Text } from "../../../src/core/text/Text";

/** A deck that a new market starts with, once in Chinese and once in English. */
export interface FirstDeck {
  /** Part of the `guid` of each note, so it must not change, even if the deck's name does. */
  readonly key: string;
  readonly name: Text;
  readonly description: Text;
  /** The English name of a category. */
  readonly category: string;
  /** Separated by commas. */
  readonly tags: Text;
  readonly isRecommended?: boolean;
  /** The cover shows this emoji on a gradient of `colours`. */
  readonly emoji: string;
  readonly colours: readonly [from: string, to: string];
  readonly kind: "basic" | "cloze" | "choice";
  /** The fields of each note, in the order of its note type. */
  notes(language: Language): readonly (readonly string[])[];
}

const lines = (table: string) => table.trim().split("\n");

/** Each line: a character, its sound, and a word in kana, in Japanese, in Chinese and in English. */
const kana = `
あ a あめ 雨 雨 rain
い i いぬ 犬 狗 dog
う u うみ 海 海 sea
え e えき 駅 车站 station
お o おちゃ お茶 茶 tea
か ka かさ 傘 伞 umbrella
き ki きた 北 北 north
く ku くるま 車 汽车 car
け ke けさ 今朝 今早 this_morning
こ ko こども 子供 孩子 child
さ sa さかな 魚 鱼 fish
し shi しお 塩 盐 salt
す su すし 寿司 寿司 sushi
せ se せんせい 先生 老师 teacher
そ so そら 空 天空 sky
た ta たまご 卵 鸡蛋 egg
ち chi ちず 地図 地图 map
つ tsu つき 月 月亮 moon
て te てがみ 手紙 信 letter
と to とり 鳥 鸟 bird
な na なつ 夏 夏天 summer
に ni にく 肉 肉 meat
ぬ nu ぬの 布 布 cloth
ね ne ねこ 猫 猫 cat
の no のみもの 飲み物 饮料 drink
は ha はな 花 花 flower
ひ hi ひと 人 人 person
ふ fu ふね 船 船 ship
へ he へや 部屋 房间 room
ほ ho ほん 本 书 book
ま ma まど 窓 窗户 window
み mi みず 水 水 water
む mu むし 虫 虫子 insect
め me めがね 眼鏡 眼镜 glasses
も mo もり 森 森林 forest
や ya やま 山 山 mountain
ゆ yu ゆき 雪 雪 snow
よ yo よる 夜 夜晚 night
ら ra らいねん 来年 明年 next_year
り ri りゆう 理由 理由 reason
る ru るす 留守 不在家 not_at_home
れ re れきし 歴史 历史 history
ろ ro ろうか 廊下 走廊 corridor
わ wa わたし 私 我 I
を o ほんをよむ 本を読む 看书 to_read_a_book
ん n にほん 日本 日本 Japan`;

const hiragana = (language: Language) =>
  lines(kana).map((line) => {
    const [sign = "", sound, word, written, zh, en = ""] = line.split(" ");
    const meaning = { zh, en: en.replaceAll("_", " ") }[language];
    return [sign, `<b>${sound}</b><br>${word}（${written}）<br>${meaning}`];
  });

const capitals = [
  ["澳大利亚 · Australia", "堪培拉 · Canberra"],
  ["加拿大 · Canada", "渥太华 · Ottawa"],
  ["土耳其 · Türkiye", "安卡拉 · Ankara"],
  ["巴西 · Brazil", "巴西利亚 · Brasília"],
  ["瑞士 · Switzerland", "伯尔尼 · Bern"],
  ["新西兰 · New Zealand", "惠灵顿 · Wellington"],
  ["摩洛哥 · Morocco", "拉巴特 · Rabat"],
  ["越南 · Vietnam", "河内 · Hanoi"],
  ["巴基斯坦 · Pakistan", "伊斯兰堡 · Islamabad"],
  ["哈萨克斯坦 · Kazakhstan", "阿斯塔纳 · Astana"],
  ["尼日利亚 · Nigeria", "阿布贾 · Abuja"],
  ["坦桑尼亚 · Tanzania", "多多马 · Dodoma"],
  ["缅甸 · Myanmar", "内比都 · Naypyidaw"],
  ["印度 · India", "新德里 · New Delhi"],
  ["埃及 · Egypt", "开罗 · Cairo"],
  ["肯尼亚 · Kenya", "内罗毕 · Nairobi"],
  ["芬兰 · Finland", "赫尔辛基 · Helsinki"],
  ["挪威 · Norway", "奥斯陆 · Oslo"],
  ["冰岛 · Iceland", "雷克雅未克 · Reykjavík"],
  ["葡萄牙 · Portugal", "里斯本 · Lisbon"],
  ["波兰 · Poland", "华沙 · Warsaw"],
  ["匈牙利 · Hungary", "布达佩斯 · Budapest"],
  ["秘鲁 · Peru", "利马 · Lima"],
  ["智利 · Chile", "圣地亚哥 · Santiago"],
  ["古巴 · Cuba", "哈瓦那 · Havana"],
  ["蒙古 · Mongolia", "乌兰巴托 · Ulaanbaatar"],
  ["泰国 · Thailand", "曼谷 · Bangkok"],
  ["伊朗 · Iran", "德黑兰 · Tehran"],
  ["希腊 · Greece", "雅典 · Athens"],
  ["奥地利 · Austria", "维也纳 · Vienna"],
] as const;

const poems: readonly Readonly<Record<Language, readonly [line: string, by: string]>>[] = [
  {
    zh: ["床前{{c1::明月光}}，疑是{{c2::地上霜}}。", "李白《静夜思》"],
    en: [
      "Before my bed the {{c1::moonlight}} lies; I take it for {{c2::frost}} on the ground.",
      'Li Bai, "Quiet Night Thought"<br>床前明月光，疑是地上霜。',
    ],
  },
  {
    zh: ["举头{{c1::望明月}}，低头{{c2::思故乡}}。", "李白《静夜思》"],
    en: [
      "I raise my {{c1::head}} to the bright moon, and lower it, thinking of {{c2::home}}.",
      'Li Bai, "Quiet Night Thought"<br>举头望明月，低头思故乡。',
    ],
  },
  {
    zh: ["白日{{c1::依山尽}}，黄河{{c2::入海流}}。", "王之涣《登鹳雀楼》"],
    en: [
      "The white sun sets behind the {{c1::hills}}; the Yellow River flows into the {{c2::sea}}.",
      'Wang Zhihuan, "On Stork Tower"<br>白日依山尽，黄河入海流。',
    ],
  },
  {
    zh: ["欲穷{{c1::千里目}}，更上{{c2::一层楼}}。", "王之涣《登鹳雀楼》"],
    en: [
      "To see {{c1::a thousand miles}}, climb {{c2::one more floor}}.",
      'Wang Zhihuan, "On Stork Tower"<br>欲穷千里目，更上一层楼。',
    ],
  },
  {
    zh: ["春眠{{c1::不觉晓}}，处处{{c2::闻啼鸟}}。", "孟浩然《春晓》"],
    en: [
      "Asleep in spring, I missed the {{c1::dawn}}; everywhere {{c2::birds}} are singing.",
      'Meng Haoran, "Spring Morning"<br>春眠不觉晓，处处闻啼鸟。',
    ],
  },
  {
    zh: ["夜来{{c1::风雨声}}，花落{{c2::知多少}}。", "孟浩然《春晓》"],
    en: [
      "Last night came {{c1::wind and rain}}: how many {{c2::blossoms}} fell?",
      'Meng Haoran, "Spring Morning"<br>夜来风雨声，花落知多少。',
    ],
  },
  {
    zh: ["千山{{c1::鸟飞绝}}，万径{{c2::人踪灭}}。", "柳宗元《江雪》"],
    en: [
      "A thousand hills, no {{c1::birds}} in flight; ten thousand paths, no {{c2::trace of man}}.",
      'Liu Zongyuan, "River Snow"<br>千山鸟飞绝，万径人踪灭。',
    ],
  },
  {
    zh: ["孤舟{{c1::蓑笠翁}}，独钓{{c2::寒江雪}}。", "柳宗元《江雪》"],
    en: [
      "A lone boat, an old man in a {{c1::straw cloak}}, fishing in the cold river's {{c2::snow}}.",
      'Liu Zongyuan, "River Snow"<br>孤舟蓑笠翁，独钓寒江雪。',
    ],
  },
  {
    zh: ["锄禾{{c1::日当午}}，汗滴{{c2::禾下土}}。", "李绅《悯农》"],
    en: [
      "He hoes the grain at {{c1::noon}}; his {{c2::sweat}} drips into the soil.",
      'Li Shen, "Pity the Farmers"<br>锄禾日当午，汗滴禾下土。',
    ],
  },
  {
    zh: ["谁知{{c1::盘中餐}}，粒粒{{c2::皆辛苦}}。", "李绅《悯农》"],
    en: [
      "Who thinks, with a full {{c1::bowl}} before him, that every grain was {{c2::hard work}}?",
      'Li Shen, "Pity the Farmers"<br>谁知盘中餐，粒粒皆辛苦。',
    ],
  },
  {
    zh: ["红豆{{c1::生南国}}，春来{{c2::发几枝}}。", "王维《相思》"],
    en: [
      "In the south grow {{c1::red beans}}; in {{c2::spring}}, how many branches sprout?",
      'Wang Wei, "Longing"<br>红豆生南国，春来发几枝。',
    ],
  },
  {
    zh: ["独在异乡{{c1::为异客}}，每逢佳节{{c2::倍思亲}}。", "王维《九月九日忆山东兄弟》"],
    en: [
      "Alone, a {{c1::stranger}} in a strange land, I miss my {{c2::family}} twice as much on feast days.",
      'Wang Wei, "Thinking of My Brothers"<br>独在异乡为异客，每逢佳节倍思亲。',
    ],
  },
  {
    zh: ["海内{{c1::存知己}}，天涯{{c2::若比邻}}。", "王勃《送杜少府之任蜀州》"],
    en: [
      "With a {{c1::true friend}} in the world, its farthest end is {{c2::next door}}.",
      'Wang Bo, "Seeing Off Du"<br>海内存知己，天涯若比邻。',
    ],
  },
  {
    zh: ["随风{{c1::潜入夜}}，润物{{c2::细无声}}。", "杜甫《春夜喜雨》"],
    en: [
      "With the {{c1::wind}} it steals into the night, and moistens {{c2::all things}} without a sound.",
      'Du Fu, "Welcome Rain on a Spring Night"<br>随风潜入夜，润物细无声。',
    ],
  },
];

/** Each line: a sentence, the verb, and its meaning in Chinese and in English. */
const verbs = `
Could you {{c1::turn down}} the music? I'm on the phone. | turn down | 调低音量 | make quieter
We {{c1::ran out of}} milk, so I had my coffee black. | run out of | 用完 | have none left
She {{c1::gave up}} sugar last year. | give up | 戒掉，放弃 | stop having or doing
I'm {{c1::looking forward to}} seeing you. | look forward to + doing | 期待 | wait for with pleasure
The meeting was {{c1::put off}} until Friday. | put off | 推迟 | move to a later time
He {{c1::takes after}} his grandmother. | take after | 长相或性格像长辈 | be like an older relative
Let me {{c1::look up}} that word. | look up | 查阅 | find in a dictionary or list
They {{c1::set up}} a small company in Suzhou. | set up | 建立 | start, found
The plane {{c1::took off}} an hour late. | take off | 起飞 | leave the ground
I can't {{c1::figure out}} how this works. | figure out | 弄明白 | come to understand
Please {{c1::fill in}} this form. | fill in | 填写 | write the missing parts of
She {{c1::came up with}} a better idea. | come up with | 想出 | think of
Don't {{c1::give in}} too easily. | give in | 让步，屈服 | let others have their way
He {{c1::turned up}} without calling first. | turn up | 出现，到场 | arrive, often unexpectedly
I {{c1::ran into}} an old classmate at the station. | run into | 偶然遇见 | meet by chance
We need to {{c1::cut down on}} plastic. | cut down on | 减少 | use or have less of
The alarm {{c1::went off}} at five. | go off | 突然响起 | ring or explode suddenly
They {{c1::called off}} the match because of the storm. | call off | 取消 | cancel
I {{c1::get along with}} my neighbors. | get along with | 与……相处融洽 | be friendly with
Try to {{c1::keep up with}} the news. | keep up with | 跟上 | stay informed about
She {{c1::brought up}} three children alone. | bring up | 抚养 | look after until grown up
It took him weeks to {{c1::get over}} the flu. | get over | 恢复，克服 | recover from
You should {{c1::back up}} your photos. | back up | 备份 | keep a copy of
The price {{c1::depends on}} the season. | depend on | 取决于 | be decided by`;

const phrasalVerbs = (language: Language) =>
  lines(verbs).map((line) => {
    const [sentence = "", verb, zh = "", en = ""] = line.split(" | ");
    const meaning = { zh, en }[language];
    // The meaning is a hint. Without it, many verbs would fit.
    const withHint = sentence.replace("}}", `::${meaning}}}`);
    return [withHint, `${verb}${language === "zh" ? "：" : ": "}${meaning}`];
  });

const elements =
  "H 氢 hydrogen 1|He 氦 helium 2|Li 锂 lithium 3|Be 铍 beryllium 4|B 硼 boron 5|C 碳 carbon 6|N 氮 nitrogen 7|O 氧 oxygen 8|F 氟 fluorine 9|Ne 氖 neon 10|Na 钠 sodium 11|Mg 镁 magnesium 12|Al 铝 aluminium 13|Si 硅 silicon 14|P 磷 phosphorus 15|S 硫 sulfur 16|Cl 氯 chlorine 17|Ar 氩 argon 18|K 钾 potassium 19|Ca 钙 calcium 20|Cr 铬 chromium 24|Mn 锰 manganese 25|Fe 铁 iron 26|Ni 镍 nickel 28|Cu 铜 copper 29|Zn 锌 zinc 30|Br 溴 bromine 35|Ag 银 silver 47|Sn 锡 tin 50|I 碘 iodine 53|W 钨 tungsten 74|Pt 铂 platinum 78|Au 金 gold 79|Hg 汞 mercury 80|Pb 铅 lead 82|U 铀 uranium 92";

const elementSigns = (language: Language) =>
  elements.split("|").map((line) => {
    const [symbol = "", zh, en, number] = line.split(" ");
    return [symbol, language === "zh" ? `${zh}<br>原子序数 ${number}` : `${en}<br>Atomic number ${number}`];
  });

/** Texts in both languages, as in `中文 · English` or on separate lines. `inLanguage` selects one. */
const learning = [
  [
    "哪种复习方式记得最久？<br>Which way of reviewing makes things stick?",
    "A. 反复阅读课文 · Reading it again and again<br>B. 划出重点 · Marking what matters<br>C. 合上书回忆 · Recalling it, book closed",
    "C",
    "主动回忆的过程，本身就在巩固记忆。<br>Pulling something out of your memory is what makes it stronger.",
  ],
  [
    "同样学 60 分钟，怎样安排更好？<br>You have 60 minutes. How do you spread them?",
    "A. 六天，每天 10 分钟 · Ten minutes on six days<br>B. 一天之内学 60 分钟 · All sixty minutes in one day",
    "A",
    "间隔开来，每次都要重新回忆，记得更牢。<br>With days in between, you have to recall it afresh each time, and that makes it stick.",
  ],
  [
    "一张卡片上放多少内容最好？<br>How much belongs on one card?",
    "A. 一整页笔记 · A whole page of notes<br>B. 一个问题 · One question<br>C. 一章的要点 · The points of a chapter",
    "B",
    "小卡片答得快，也知道自己到底忘了哪一点。<br>Small cards are quick to answer, and show exactly what you forgot.",
  ],
  [
    "答错了一张卡片，说明什么？<br>You got a card wrong. What does it mean?",
    "A. 找到了该练的地方 · You found what to practice<br>B. 之前的功夫白费了 · All your work was wasted<br>C. 是时候放弃了 · It is time to give up",
    "A",
    "先努力回忆再看答案，比直接看答案记得更牢。<br>An answer you worked for sticks better than one you only read.",
  ],
  [
    "睡眠对记忆有什么作用？<br>What does sleep do for memory?",
    "A. 对记忆没有影响 · Nothing at all<br>B. 清空当天所学 · It clears away what you learned<br>C. 巩固当天所学 · It strengthens what you learned",
    "C",
    "睡前看一遍，早上再回忆一次。<br>Take a quick look before bed, then recall it in the morning.",
  ],
  [
    "每天什么时候学最好？<br>When is the best time to study?",
    "A. 有心情的时候，比如周末 · When you feel like it, such as on weekends<br>B. 固定的时间，比如早饭后 · A fixed time, such as after breakfast",
    "B",
    "跟着已有的习惯走，就不需要意志力。<br>Tied to a habit you have, it needs no willpower.",
  ],
  [
    "怎样记住一个生词的用法？<br>How do you remember how a word is used?",
    "A. 放在句子里记 · In a sentence<br>B. 单独背释义 · By its translation alone",
    "A",
    "句子带着搭配和语气一起进入记忆。<br>A sentence also shows what the word goes with, and its tone.",
  ],
  [
    "今天漏学了，明天怎么办？<br>You missed a day. What now?",
    "A. 一次全部补完 · Catch up on everything at once<br>B. 照常学一点 · Study a little, as usual",
    "B",
    "重要的是不中断。积压会一天天变少。<br>What matters is to keep going. The backlog shrinks day by day.",
  ],
] as const;

const hasChinese = (text: string) => /\p{Script=Han}/u.test(text);

/** The part of a text that is in `language`. Text without Chinese characters, such as "B", is in both. */
function inLanguage(text: string, language: Language): string {
  if (!hasChinese(text)) return text;
  const isWanted = (part: string) => hasChinese(part) === (language === "zh");
  return text
    .split("<br>")
    .map((line) => {
      const [, label = "", words = line] = /^([A-Z]\. )?(.*)$/.exec(line) ?? [];
      const own = words.split(" · ").filter(isWanted).join(" · ");
      return own && label + own;
    })
    .filter(Boolean)
    .join("<br>");
}

const sideBySide = (notes: readonly (readonly string[])[]) => (language: Language) =>
  notes.map((fields) => fields.map((field) => inLanguage(field, language)));

export const firstDecks: readonly FirstDeck[] = [
  {
    key: "learning",
    name: { zh: "怎样学得更牢", en: "How to learn well" },
    description: {
      zh: "八个问题，两分钟，讲清楚记忆是怎么工作的。适合作为你的第一个卡包。",
      en: "Eight questions, two minutes: how memory works, and how to work with it. A good first deck.",
    },
    category: "Learning",
    tags: { zh: "入门", en: "beginners" },
    isRecommended: true,
    emoji: "🌱",
    colours: ["#34d399", "#0a8560"],
    kind: "choice",
    notes: sideBySide(learning),
  },
  {
    key: "hiragana",
    name: { zh: "五十音", en: "Hiragana" },
    description: {
      zh: "46 个平假名，每个配一个常用词。",
      en: "All 46 hiragana, each with an everyday word.",
    },
    category: "Japanese",
    tags: { zh: "日语,N5", en: "Japanese,N5" },
    isRecommended: true,
    emoji: "🌸",
    colours: ["#fda4af", "#e11d48"],
    kind: "basic",
    notes: hiragana,
  },
  {
    key: "verbs",
    name: { zh: "最常用的动词短语", en: "Phrasal verbs" },
    description: {
      zh: "24 个四六级常考、生活里天天用的动词短语，都在句子里记。",
      en: "24 phrasal verbs that exams ask for and people really use, each in a sentence.",
    },
    category: "CET-4 and CET-6",
    tags: { zh: "英语,四级,六级,考研,单词,词汇", en: "English,vocabulary,words" },
    isRecommended: true,
    emoji: "💬",
    colours: ["#818cf8", "#4f46e5"],
    kind: "cloze",
    notes: phrasalVerbs,
  },
  {
    key: "poems",
    name: { zh: "唐诗名句", en: "Lines of Tang poems" },
    description: {
      zh: "从《静夜思》到《春夜喜雨》，十四联名句填空。",
      en: "Fourteen famous couplets with blanks to fill in, plus the original Chinese.",
    },
    category: "Literature",
    tags: { zh: "唐诗", en: "poetry" },
    emoji: "🌙",
    colours: ["#93c5fd", "#1e3a8a"],
    kind: "cloze",
    notes: (language) => poems.map((poem) => poem[language]),
  },
  {
    key: "capitals",
    name: { zh: "容易记错的首都", en: "Capitals people mix up" },
    description: {
      zh: "30 个国家的首都，先从最容易答错的开始。",
      en: "30 capitals, starting with the ones people get wrong most often.",
    },
    category: "Geography",
    tags: { zh: "地理", en: "geography" },
    emoji: "🌍",
    colours: ["#67e8f9", "#0e7490"],
    kind: "basic",
    notes: sideBySide(capitals),
  },
  {
    key: "elements",
    name: { zh: "元素符号", en: "Chemical elements" },
    description: {
      zh: "36 个常见元素：符号、名称和原子序数。",
      en: "36 common elements: symbol, name and number.",
    },
    category: "Science",
    tags: { zh: "化学", en: "chemistry" },
    emoji: "🧪",
    colours: ["#fcd34d", "#d97706"],
    kind: "basic",
    notes: elementSigns,
  },
];

/** The creator of all first decks. */
export const firstPublisher = {
  name: { zh: "青禾编辑部", en: "Quorvale Editors" },
  title: { zh: "官方编辑", en: "Official" },
  bio: { zh: "我们为每一位新同学准备入门卡包。", en: "We make the starter decks for every new learner." },
} satisfies Record<string, Text>;

export interface FirstCategory extends Text {
  readonly emoji: string;
  /** Whether its decks appear in the ranking of exam decks. */
  readonly isForExams?: boolean;
}

/** Two levels. Decks name a category of the lower one. */
export const firstCategories: readonly (FirstCategory & { children: readonly FirstCategory[] })[] = [
  {
    zh: "语言",
    en: "Languages",
    emoji: "🗣️",
    children: [
      { zh: "英语", en: "English", emoji: "🔤" },
      { zh: "日语", en: "Japanese", emoji: "🌸" },
    ],
  },
  {
    zh: "考试",
    en: "Exams",
    emoji: "📝",
    isForExams: true,
    children: [{ zh: "四六级", en: "CET-4 and CET-6", emoji: "🎓" }],
  },
  {
    zh: "知识",
    en: "Knowledge",
    emoji: "🌍",
    children: [
      { zh: "地理", en: "Geography", emoji: "🧭" },
      { zh: "科学", en: "Science", emoji: "🧪" },
      { zh: "文学", en: "Literature", emoji: "📖" },
      { zh: "学习方法", en: "Learning", emoji: "🌱" },
    ],
  },
];
