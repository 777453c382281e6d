/**
 * Groups of names for the same font, or for fonts whose characters have the same widths, so that line breaks stay the
 * same. The names of a group can replace each other.
 */
const groups: readonly (readonly string[])[] = [
  ['Arial', 'Helvetica', 'Arimo', 'Liberation Sans', 'Nimbus Sans', 'Nimbus Sans L', 'Albany', 'FreeSans'],
  [
    'Times New Roman',
    'Times',
    'Tinos',
    'Liberation Serif',
    'Nimbus Roman',
    'Nimbus Roman No9 L',
    'Thorndale',
    'FreeSerif',
  ],
  ['Courier New', 'Courier', 'Cousine', 'Liberation Mono', 'Nimbus Mono', 'Nimbus Mono L', 'Cumberland', 'FreeMono'],
  ['Calibri', 'Carlito', 'Aptos Narrow'],
  ['Cambria', 'Caladea'],
  ['Georgia', 'Gelasio'],
  ['SimSun', '宋体', 'NSimSun', '新宋体', 'STSong', '华文宋体', '华文中宋', 'STZhongsong'],
  ['SimHei', '黑体', 'STHeiti', '华文黑体'],
  ['FangSong_GB2312', '仿宋_GB2312', 'FangSong', '仿宋', 'STFangsong', '华文仿宋'],
  ['KaiTi_GB2312', '楷体_GB2312', 'KaiTi', '楷体', 'STKaiti', '华文楷体'],
  ['WenQuanYi Micro Hei Mono', '文泉驿等宽微米黑', 'WenQuanYi Micro Hei', '文泉驿微米黑'],
  ['Microsoft YaHei', '微软雅黑', 'Microsoft YaHei UI'],
  ['DengXian', '等线'],
  ['PMingLiU', '新細明體', 'MingLiU', '細明體'],
  ['DFKai-SB', '標楷體'],
  ['Microsoft JhengHei', '微軟正黑體'],
  ['MS Gothic', 'ＭＳ ゴシック'],
  ['MS PGothic', 'ＭＳ Ｐゴシック'],
  ['MS Mincho', 'ＭＳ 明朝'],
  ['MS PMincho', 'ＭＳ Ｐ明朝'],
  ['Meiryo', 'メイリオ'],
  ['Yu Gothic', '游ゴシック'],
  ['Yu Mincho', '游明朝'],
  ['Malgun Gothic', '맑은 고딕'],
  ['Batang', '바탕'],
  ['Dotum', '돋움'],
  ['Gulim', '굴림'],
  ['Gungsuh', '궁서'],
]

/** Returns the key for a font name, which ignores case and surrounding blanks. */
export const fontNameKey = (name: string) => name.trim().toLowerCase()

const groupOf = new Map(groups.flatMap(group => group.map(name => [fontNameKey(name), group] as const)))

/** Returns the other names of a font, the best known one first. */
export function getFontAliases(name: string): readonly string[] {
  return groupOf.get(fontNameKey(name))?.filter(alias => fontNameKey(alias) !== fontNameKey(name)) ?? []
}

export function areFontAliases(name: string, other: string): boolean {
  const group = groupOf.get(fontNameKey(name))
  return group !== undefined && group === groupOf.get(fontNameKey(other))
}
