/**
 * Bit fields of the OS/2 table: four for Unicode ranges, then two for code pages. The bits are numbered from 0 to 191.
 */
export type RangeBits = readonly [number, number, number, number, number, number]

const noRanges: RangeBits = [0, 0, 0, 0, 0, 0]

/** Format number of OpenType outlines, which is the default format. */
export const OpenTypeFormat = 3

/** Properties by which a font is selected. Metrics are in thousandths of an em, or 0 if they are unknown. */
export interface FontInfo {
  readonly name: string
  readonly path: string
  /** Index of the face in a collection file. */
  readonly faceIndex: number
  readonly bold: boolean
  readonly italic: boolean
  readonly fixedPitch: boolean
  /** Ten classes of the PANOSE system. */
  readonly panose: readonly number[]
  readonly ranges: RangeBits
  /** Weight from 100 to 900. 400 is regular. */
  readonly weight: number
  /** Width from 1 to 9. 5 is normal. */
  readonly width: number
  /** Class from the OS/2 table in the high byte, its subclass in the low byte. */
  readonly familyClass: number
  readonly format: number
  readonly averageCharWidth: number
  readonly ascent: number
  readonly descent: number
  readonly lineGap: number
  readonly xHeight: number
  readonly capHeight: number
}

const unknownFont: FontInfo = {
  name: '',
  path: '',
  faceIndex: 0,
  bold: false,
  italic: false,
  fixedPitch: false,
  panose: [0, 0, 0, 0, 0, 0, 0, 0, 0, 0],
  ranges: noRanges,
  weight: 0,
  width: 0,
  familyClass: 0,
  format: 0,
  averageCharWidth: 0,
  ascent: 0,
  descent: 0,
  lineGap: 0,
  xHeight: 0,
  capHeight: 0,
}

export function createFontInfo(known: Partial<FontInfo>): FontInfo {
  return { ...unknownFont, ...known }
}

/** Converts a font to the form that code outside the font modules expects. */
export function toFontInfoObject(info: FontInfo) {
  const [unicode1, unicode2, unicode3, unicode4, codePage1, codePage2] = info.ranges
  return {
    m_wsFontName: info.name,
    m_wsFontPath: info.path,
    m_lIndex: info.faceIndex,
    m_bBold: info.bold,
    m_bItalic: info.italic,
    m_bIsFixed: info.fixedPitch,
    m_aPanose: [...info.panose],
    m_ulUnicodeRange1: unicode1,
    m_ulUnicodeRange2: unicode2,
    m_ulUnicodeRange3: unicode3,
    m_ulUnicodeRange4: unicode4,
    m_ulCodePageRange1: codePage1,
    m_ulCodePageRange2: codePage2,
    m_usWeigth: info.weight,
    m_usWidth: info.width,
    m_sFamilyClass: info.familyClass,
    m_eFontFormat: info.format,
    m_shAvgCharWidth: info.averageCharWidth,
    m_shAscent: info.ascent,
    m_shDescent: info.descent,
    m_shLineGap: info.lineGap,
    m_shXHeight: info.xHeight,
    m_shCapHeight: info.capHeight,
  }
}
