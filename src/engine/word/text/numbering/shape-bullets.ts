import { AutoNumberScheme, BulletType, nameOfCode } from '../../../common/base/constants/drawing-codes'
import { solidFill } from '../../../common/drawing/format/fills'
import { fromInterfaceColor } from '../../../common/drawing/format/interface-colors'
import { imageLoader } from '../../../common/images/image-loader'
import type { BulletInfo } from '../props/bullet-info'
import { allFonts } from '../props/run-fonts'
import type { CRunProps } from '../props/run-props'
import { formatListNumber } from './list-number-text'
import { NumberingFormat } from './numbering-format'
import { drawShapedMarker, shapeMarker, type MarkerRenderer, type ShapedMarker } from './shaped-marker'

/** How the names of number schemes begin, and what numbers that means: a format, or a sign for each number from 1 on. */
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

/** How the names end, and what stands around the number. */
const signsByEnding = [
  ['ParenBoth', '(', ')'],
  ['ParenR', '', ')'],
  ['Period', '', '.'],
  ['Minus', '', '-'],
  ['', '', ''],
] as const

/** The number of a paragraph in a shape, in the form that the scheme gives it. */
export function autoNumberText(scheme: AutoNumberScheme, number: number): string {
  const name = nameOfCode(AutoNumberScheme, scheme) ?? ''
  const [, numbers] = numbersByBeginning.find(([beginning]) => name.startsWith(beginning)) ?? ['', '']
  const [, before, after] = signsByEnding.find(([ending]) => name.endsWith(ending)) ?? ['', '', '']
  const text = typeof numbers === 'string' ? numbers.charAt(number - 1) || number : formatListNumber(number, numbers)
  return `${before}${text}${after}`
}

/** The bullet's own look over that of the paragraph's first run. */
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
  // One that nobody could see means that none was chosen.
  if (color?.a) {
    props.Unifill = solidFill(fromInterfaceColor(color))
    // It would go before the bullet's colour.
    props.TextFill = undefined
  }
  return props
}

/** What stands in front of a paragraph in a shape. */
export interface ShapeBullet {
  readonly bullet: BulletInfo
  /** The paragraph's number, for number schemes. */
  readonly number: number
  /** The properties of the paragraph's first run; its fonts have names, not references to a theme. */
  readonly firstRun: Readonly<CRunProps>
}

/** In millimetres. A picture has no width before it has come. */
export function measureBullet(shown: ShapeBullet): number {
  return shown.bullet.type === BulletType.picture ? pictureBox(shown).width : shapeBullet(shown).width
}

/** In the brush colour, with the left end of its baseline at (x, y) in millimetres. */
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
  const { bullet, firstRun } = shown
  const isNumber = bullet.type === BulletType.number && bullet.scheme !== undefined
  return shapeMarker(computeBulletRunProps(bullet, firstRun), [{ text: bulletText(shown), isNumber }])
}

/** Empty for a picture. */
export function bulletText({ bullet: { type, character = '', scheme }, number }: ShapeBullet): string {
  return type === BulletType.number && scheme !== undefined ? autoNumberText(scheme, number) : character
}

/** The height of a picture, in millimetres for each point of the font size. */
const pictureHeight = 0.24731182795698922

/** The picture keeps its proportions. */
function pictureBox({ bullet, firstRun }: ShapeBullet): { readonly width: number; readonly height: number } {
  const { FontSize: fontSize = 0 } = computeBulletRunProps(bullet, firstRun)
  const height = pictureHeight * fontSize
  const size = imageLoader.getNaturalSize(bullet.pictureAddress ?? '')
  return { width: size ? (height * size.width) / size.height : 0, height }
}
