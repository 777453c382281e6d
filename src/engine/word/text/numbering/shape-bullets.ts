import { AutoNumberScheme, BulletType, nameOfCode } from '../../../common/base/constants/drawing-codes'
import { solidFill } from '../../../common/drawing/format/fills'
import { fromInterfaceColor } from '../../../common/drawing/format/interface-colors'
import { imageLoader } from '../../../common/images/image-loader'
import type { TextDirection } from '../../../common/libfont/font-types'
import type { BulletInfo } from '../props/bullet-info'
import { fontSlotOf, fontSlotRule } from '../props/font-slot'
import { allFonts } from '../props/run-fonts'
import type { CRunProps } from '../props/run-props'
import { formatListNumber } from './list-number-text'
import { NumberingFormat } from './numbering-format'
import {
  drawShapedMarker,
  shapeMarker,
  type MarkerPiece,
  type MarkerRenderer,
  type ShapedMarker,
} from './shaped-marker'

/**
 * Forms of the numbers in number schemes, by the beginning of the scheme's name. Each is a number format, or a text
 * with a character for each number from 1 on.
 */
const numbersByBeginning: readonly (readonly [beginning: string, numbers: NumberingFormat | string])[] = [
  ['alphaLc', NumberingFormat.lowerLetter],
  ['alphaUc', NumberingFormat.upperLetter],
  ['romanLc', NumberingFormat.lowerRoman],
  ['romanUc', NumberingFormat.upperRoman],
  ['arabic1', NumberingFormat.arabicAlpha],
  ['arabic2', NumberingFormat.arabicAbjad],
  ['arabicDb', NumberingFormat.decimalFullWidth],
  ['arabic', NumberingFormat.decimal],
  ['circleNumWdBlack', '❶❷❸❹❺❻❼❽❾❿'],
  ['circleNum', NumberingFormat.decimalEnclosedCircle],
  ['ea1Cht', NumberingFormat.taiwaneseCounting],
  ['ea1JpnKor', NumberingFormat.ideographDigital],
  ['ea1', NumberingFormat.chineseCounting],
  ['hebrew2', NumberingFormat.hebrew2],
  ['hindiAlpha1', NumberingFormat.hindiConsonants],
  ['hindiAlpha', NumberingFormat.hindiVowels],
  ['hindiNum', NumberingFormat.hindiNumbers],
  ['thaiAlpha', NumberingFormat.thaiLetters],
  ['thaiNum', NumberingFormat.thaiNumbers],
]

/** Characters around the number, by the end of the scheme's name. */
const signsByEnding = [
  ['ParenBoth', '(', ')'],
  ['ParenR', '', ')'],
  ['Period', '', '.'],
  ['Minus', '', '-'],
  ['', '', ''],
] as const

function numbersOf(name: string): NumberingFormat | string {
  return numbersByBeginning.find(([beginning]) => name.startsWith(beginning))?.[1] ?? ''
}

/** Returns the number format of a scheme. Signs that only schemes have count as ordinary numbers. */
export function numberFormatOf(scheme: AutoNumberScheme): NumberingFormat {
  const numbers = numbersOf(nameOfCode(AutoNumberScheme, scheme) ?? '')
  return typeof numbers === 'string' ? NumberingFormat.decimal : numbers
}

/** Returns the number of a paragraph in a shape, in the form of the scheme. */
export function autoNumberText(scheme: AutoNumberScheme, number: number): string {
  return autoNumberPieces(scheme, number)
    .map(({ text }) => text)
    .join('')
}

function autoNumberPieces(scheme: AutoNumberScheme, number: number): readonly MarkerPiece[] {
  const name = nameOfCode(AutoNumberScheme, scheme) ?? ''
  const numbers = numbersOf(name)
  const [, before, after] = signsByEnding.find(([ending]) => name.endsWith(ending)) ?? ['', '', '']
  const text = typeof numbers === 'string' ? numbers.charAt(number - 1) || number : formatListNumber(number, numbers)
  return [
    { text: before, isNumber: false },
    { text: String(text), isNumber: true },
    { text: after, isNumber: false },
  ]
}

/**
 * Returns the formatting of a bullet: that of the paragraph's first run without underlines, with the bullet's own font,
 * size and colour. Only numbers can be bold or italic.
 */
export function computeBulletRunProps(bullet: BulletInfo, firstRun: Readonly<CRunProps>): CRunProps {
  const { type, color, font, size } = bullet
  const props = firstRun.copy()
  props.Underline = undefined
  if (type !== BulletType.number) {
    props.Bold = props.BoldCS = false
    props.Italic = props.ItalicCS = false
  }
  if (font !== undefined) props.RFonts = allFonts(font)
  if (size) {
    const sizeOf = (textSize: number | undefined): number | undefined =>
      size.isFactor ? textSize && textSize * size.value : size.value
    props.FontSize = sizeOf(firstRun.FontSize)
    props.FontSizeCS = sizeOf(firstRun.FontSizeCS)
  }
  // A transparent colour means that none was chosen.
  if (color?.a) {
    props.Unifill = solidFill(fromInterfaceColor(color))
    // A text fill would take precedence over the bullet's colour.
    props.TextFill = undefined
  }
  return props
}

/** The bullet or number before a paragraph in a shape. */
export interface ShapeBullet {
  readonly bullet: BulletInfo
  /** Number of the paragraph, for number schemes. */
  readonly number: number
  /** Properties of the paragraph's first run. The fonts have names instead of references to a theme. */
  readonly firstRun: Readonly<CRunProps>
  /** Direction of the paragraph. Missing means from left to right. */
  readonly direction?: TextDirection | undefined
}

/** Returns the width of the bullet, in mm. A picture has no width until it has been loaded. */
export function measureBullet(shown: ShapeBullet): number {
  return shown.bullet.type === BulletType.picture ? pictureBox(shown).width : shapeBullet(shown).width
}

/** Draws the bullet in the brush colour. The left end of its baseline is at (x, y), in mm. */
export function drawBullet(shown: ShapeBullet, renderer: MarkerRenderer, x: number, y: number): void {
  const { type, pictureAddress } = shown.bullet
  if (type !== BulletType.picture) {
    drawShapedMarker(shapeBullet(shown), renderer, x, y)
  } else if (pictureAddress !== undefined) {
    const { width, height } = pictureBox(shown)
    renderer.drawImage(pictureAddress, x, y - height, width, height)
  }
}

function shapeBullet(shown: ShapeBullet): ShapedMarker {
  const { bullet, firstRun, number, direction } = shown
  const props = computeBulletRunProps(bullet, firstRun)
  if (bullet.type !== BulletType.number || bullet.scheme === undefined)
    return shapeMarker(props, [{ text: bulletText(shown), isNumber: false }], { direction })
  const slot = fontSlotOf(bulletText(shown).codePointAt(0) ?? 0, fontSlotRule(props))
  return shapeMarker(props, autoNumberPieces(bullet.scheme, number), { direction, slot })
}

/** Returns the text of the bullet, which is empty for a picture. */
export function bulletText({ bullet: { type, character = '', scheme }, number }: ShapeBullet): string {
  return type === BulletType.number && scheme !== undefined ? autoNumberText(scheme, number) : character
}

/** Height of a picture bullet, in mm per point of font size. */
const pictureHeight = 0.24731182795698922

/** Returns the size of a picture bullet, in mm. The picture keeps its proportions. */
function pictureBox({ bullet, firstRun }: ShapeBullet): { readonly width: number; readonly height: number } {
  const { FontSize: fontSize = 0 } = computeBulletRunProps(bullet, firstRun)
  const height = pictureHeight * fontSize
  const size = imageLoader.getNaturalSize(bullet.pictureAddress ?? '')
  return { width: size ? (height * size.width) / size.height : 0, height }
}
