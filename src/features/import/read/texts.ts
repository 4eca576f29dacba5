import type { Texts } from "../../../core/text/Text";

export const texts = {
  notAPackage: {
    zh: "这个文件不是卡包，或者已经损坏。",
    en: "This file is not a deck package, or it is damaged.",
  },
  cutOff: {
    zh: "卡包文件不完整，可能没有下载完。请重新下载后再试。",
    en: "This package is incomplete, perhaps because a download stopped early. Please download it again.",
  },
  encrypted: {
    zh: "这个卡包有密码保护，无法读取。请选择没有密码的卡包。",
    en: "This package is protected by a password and cannot be read. Please choose one without a password.",
  },
  noCollection: { zh: "这个卡包里没有卡片数据。", en: "There are no cards in this package." },
  damagedCollection: {
    zh: "卡包里的卡片数据已损坏，无法读取。",
    en: "The cards inside this package are damaged and cannot be read.",
  },
  damagedMediaList: {
    zh: "卡包的媒体清单已损坏，无法读取。",
    en: "The list of media inside this package is damaged and cannot be read.",
  },
  newerLayout: {
    zh: "这个卡包的格式比本应用认识的更新。请在导出时选择兼容旧版本的格式。",
    en: "This package uses a newer format than this app supports. Please export it again in a format for older versions.",
  },
  outOfProportion: {
    zh: "这个卡包解压后大得不合常理，为了安全没有导入。",
    en: "Unpacked, this package would be far larger than it should be. To be safe, it was not imported.",
  },
  noSpace: (needed: string, free: string) => ({
    zh: `存储空间不足：导入需要 ${needed}，目前剩余 ${free}。请清理一些空间后重试。`,
    en: `There is not enough storage: the import needs ${needed}, and only ${free} is free. Free up some space and try again.`,
  }),
  vpackHeader: {
    zh: "VPack 文件解析失败: 非法 VPack 文件头",
    en: "This VPack file cannot be read: it has no valid header",
  },
  vpackLength: {
    zh: "VPack TLV 长度越界，文件可能已损坏",
    en: "A part of this VPack file is longer than the file; it may be damaged",
  },
  vpackBlock: (tag: number) => ({
    zh: `VPack 缺少 TLV 块 tag=${tag}`,
    en: `This VPack file lacks a part: tag=${tag}`,
  }),
  vpackEmpty: {
    zh: "VPack Payload 未包含有效的卡片数据 (apkg_data 为空)",
    en: "There are no cards inside this VPack file (apkg_data is empty)",
  },
} satisfies Texts;
