/** Font sizes and the order of fonts that the screens offer. */

const globalFontSizes = [8, 9, 10, 11, 12, 14, 16, 18, 20, 22, 24, 26, 28, 36, 48, 72, 96]

interface NamedFontSize {
  readonly name: string
  /** Size in points. */
  readonly value: number
}

const namedFontSizes: readonly NamedFontSize[] = [
  ...Object.entries({
    初号: 42,
    小初: 36,
    一号: 26,
    小一: 24,
    二号: 22,
    小二: 18,
    三号: 16,
    小三: 15,
    四号: 14,
    小四: 12,
    五号: 10.5,
    小五: 9,
    六号: 7.5,
    小六: 6.5,
    七号: 5.5,
    八号: 5,
  }).map(([name, value]) => ({ name, value })),
  ...globalFontSizes.map(value => ({ name: String(value), value })),
]

/** Returns the font sizes to offer. In the global edition they are plain numbers, without Chinese names. */
export function fontSizeList(isInGlobal: boolean): readonly number[] | readonly NamedFontSize[] {
  return isInGlobal ? globalFontSizes : namedFontSizes
}

/** Returns the first name under which a size is offered, such as "五号" for 10.5, or undefined if it isn't offered. */
export function fontSizeName(size: number): string | undefined {
  return namedFontSizes.find(({ value }) => value === size)?.name
}

const leadingFonts = '黑体 SimHei 宋体 SimSun 仿宋 FangSong 小标宋 XiaoBiaoSong 楷体 KaiTi'.split(' ')

/** Returns a new list in which the fonts for official documents come first. The others keep their order. */
export function resortFonts<Font extends { readonly name: string }>(fonts: readonly Font[]): Font[] {
  const rank = ({ name }: Font) => {
    const position = leadingFonts.findIndex(fragment => name.includes(fragment))
    return position < 0 ? leadingFonts.length : position
  }
  return fonts.toSorted((a, b) => rank(a) - rank(b))
}
