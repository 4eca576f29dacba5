import type { Text } from "../../core/text/Text";

export type PolicyDocumentKey = "user_agreement" | "privacy_policy" | "third_party_sdk";

export interface PolicySection {
  title: Text;
  /** Paragraphs, each on a line of its own. */
  body: Text;
}

/** What the learner agrees to. It says what the app does today: change it together with the app. */
export const policyDocuments: Readonly<Record<PolicyDocumentKey, readonly PolicySection[]>> = {
  user_agreement: [
    {
      title: { zh: "这是什么", en: "What this is" },
      body: {
        zh: "青禾卡（Quorvale）是一款用间隔重复帮助记忆的学习卡片应用。使用无需注册账号，也不收费。",
        en: "Quorvale (青禾卡) is an app for study cards with spaced repetition. It needs no account and costs nothing.",
      },
    },
    {
      title: { zh: "你的内容属于你", en: "What you write is yours" },
      body: {
        zh: "你创建或导入的卡片、图片和录音归你所有，我们看不到，也不会使用。\n导入或分享他人制作的卡包时，请尊重作者的权利。",
        en: "The cards, pictures and recordings that you make or import belong to you. We neither see nor use them.\nWhen you import or pass on what others have made, please respect their rights.",
      },
    },
    {
      title: { zh: "数据只在这台设备上", en: "Your data is on this device only" },
      body: {
        zh: "卡片和学习记录保存在浏览器为本应用保留的空间里，没有云端副本。清除浏览器的网站数据、卸载应用或丢失设备，数据就会随之丢失，我们无法为你找回。",
        en: "Cards and study records lie in the space that the browser keeps for this app. There is no copy in a cloud. If you clear the browser's site data, remove the app or lose the device, they are gone, and we cannot bring them back.",
      },
    },
    {
      title: { zh: "我们承诺什么", en: "What we promise" },
      body: {
        zh: "我们尽力让应用可靠，让复习安排合理，但不保证它毫无差错，也不保证某次考试的结果。法律规定不能免除的责任不受影响。",
        en: "We do our best to make the app reliable and its schedule sound. We cannot promise that it is free of faults, or the result of an exam. Liability that the law does not let us exclude remains.",
      },
    },
    {
      title: { zh: "协议变更", en: "Changes" },
      body: {
        zh: "应用的功能改变时，本协议会随之更新。你随时可以在“我的 › 协议”中查看。",
        en: "When the app changes, these terms change with it. You can read them at any time under Me › Agreement.",
      },
    },
  ],
  privacy_policy: [
    {
      title: { zh: "简单来说", en: "In short" },
      body: {
        zh: "你的学习数据留在你的设备上。我们不收集它，没有账号，没有广告，也没有统计跟踪。",
        en: "What you study stays on your device. We do not collect it. There is no account, no advertising and no tracking.",
      },
    },
    {
      title: { zh: "设备上保存什么", en: "What is kept on the device" },
      body: {
        zh: "卡包、笔记、卡片、图片和声音；每次复习的时间、评分和用时；以及你的设置。应用靠这些安排下一次复习。",
        en: "Decks, notes, cards, pictures and sounds; when you reviewed a card, how you rated it and how long it took; and your settings. The app needs them to plan the next review.",
      },
    },
    {
      title: { zh: "何时使用网络", en: "When the network is used" },
      body: {
        zh: "只用于下载应用本身及其更新。提供应用的服务器会像任何网站一样看到你的 IP 地址和浏览器类型。\n朗读使用你的手机或浏览器自带的语音。其中一些语音在网上生成，语音提供方会收到要朗读的文字；是否使用由你选择。",
        en: "Only to fetch the app itself and its updates. Like any website, the server that delivers it sees your IP address and the kind of browser.\nReading aloud uses the voices of your phone or browser. Some of them are made online: their provider then receives the text to be read. Whether you use them is your choice.",
      },
    },
    {
      title: { zh: "权限", en: "Permissions" },
      body: {
        zh: "只有在你使用相应功能时才会请求：通知用于学习提醒。你可以随时在系统设置中收回。",
        en: "They are asked for only when you use what needs them: notifications for the study reminder. You can take them back in the system's settings at any time.",
      },
    },
    {
      title: { zh: "删除数据", en: "Deleting your data" },
      body: {
        zh: "在浏览器设置中清除本网站的数据，或卸载应用并选择同时清除数据，所有内容即被删除。",
        en: "Clear this site's data in the browser's settings, or remove the app together with its data. Then everything is gone.",
      },
    },
  ],
  third_party_sdk: [
    {
      title: { zh: "开源组件", en: "Open-source components" },
      body: {
        zh: "应用使用下列组件。它们都在你的设备上运行，不会把数据发送给任何人。",
        en: "The app is built with these. All of them run on your device, and none sends data to anyone.",
      },
    },
    {
      title: { zh: "界面", en: "Screens" },
      body: {
        zh: "React（MIT）\nJotai（MIT）\nBase UI（MIT）\nTanStack Virtual（MIT）\nTailwind CSS（MIT）\nMaterial Symbols 图标（Apache 2.0）\nNunito 字体（SIL OFL 1.1）",
        en: "React (MIT)\nJotai (MIT)\nBase UI (MIT)\nTanStack Virtual (MIT)\nTailwind CSS (MIT)\nMaterial Symbols icons (Apache 2.0)\nNunito font (SIL OFL 1.1)",
      },
    },
    {
      title: { zh: "数据与卡片", en: "Data and cards" },
      body: {
        zh: "SQLite（公有领域；WebAssembly 封装 Apache 2.0）\nzip.js（BSD 3-Clause）\nfzstd（MIT）\nparse5（MIT）\nKaTeX（MIT）\nWorkbox（MIT）",
        en: "SQLite (public domain; its WebAssembly package Apache 2.0)\nzip.js (BSD 3-Clause)\nfzstd (MIT)\nparse5 (MIT)\nKaTeX (MIT)\nWorkbox (MIT)",
      },
    },
  ],
};
