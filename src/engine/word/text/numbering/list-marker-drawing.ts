import { mapFontName } from '../../../common/libfont/font-selector'
import { styleOf } from '../../../common/libfont/slot-fonts'
import { VertAlign, type CRunProps } from '../props/run-props'
import { scriptSizeFactor } from '../props/text-constants'
import type { CListInstance } from './list-instance'
import { formatListNumber } from './list-number-text'
import {
  drawShapedMarker,
  readableMarker,
  shapeMarker,
  type MarkerPiece,
  type MarkerRenderer,
  type ShapedMarker,
} from './shaped-marker'

/** What the marker of a paragraph in a list depends on. */
export interface ListMarker {
  readonly list: CListInstance
  /** 0 to 8. */
  readonly level: number
  /** Of the nine levels, as `CListNumberingCalc` gives them. */
  readonly numbers: readonly number[]
  /** As they are compiled for the marker; the fonts have names, not references to a theme. */
  readonly props: Readonly<CRunProps>
}

/** In the brush colour, with the left end of its baseline at (x, y) in millimetres. */
export function drawListMarker(marker: ListMarker, renderer: MarkerRenderer, x: number, y: number): void {
  drawShapedMarker(shapeListMarker(marker), renderer, x, y)
}

/** In millimetres. */
export function measureListMarker(marker: ListMarker): { readonly width: number; readonly ascent: number } {
  return shapeListMarker(marker)
}

function shapeListMarker(marker: ListMarker): ShapedMarker {
  const { VertAlign: align = VertAlign.Baseline } = marker.props
  return shapeMarker(marker.props, piecesOf(marker), align === VertAlign.Baseline ? 1 : scriptSizeFactor)
}

/** The marker as plain text. */
export function listMarkerText(marker: ListMarker): string {
  return readableMarker(marker.props, piecesOf(marker))
}

function piecesOf({ list, level, numbers, props }: ListMarker): readonly MarkerPiece[] {
  const { LvlText: items = [], IsLegal: isLegal = false } = list.getLevel(level)
  const { Val: language } = props.Lang
  return items.flatMap((item): MarkerPiece | readonly MarkerPiece[] => {
    if (typeof item === 'string') return { text: item, isNumber: false }
    const number = numbers[item]
    const { Format: format } = list.getLevel(item)
    if (number === undefined || format === undefined) return []
    return { text: formatListNumber(number, format, { language, isLegal: isLegal && item < level }), isNumber: true }
  })
}

/** A font file as renderers name it that collect text. */
export interface CollectedFont {
  readonly name: string
  readonly fileId: string
  readonly faceIndex: number
}

/** A renderer that collects text. */
export interface TextCollector {
  /** Tells whether the next characters have another font. */
  fontKey: string
  font: CollectedFont | undefined
  /** All that were used, by their keys. */
  readonly fonts: Map<string, CollectedFont>
  addCharacter(character: string): void
}

export function writeListMarkerText(marker: ListMarker, collector: TextCollector): void {
  const { FontFamily: font, Bold: bold = false, Italic: italic = false } = marker.props
  const name = font?.Name ?? ''
  const style = styleOf({ bold, italic })
  const location = mapFontName(name, style)?.family.getFileForStyle(style)
  if (location) {
    const { file, faceIndex } = location
    const key = `${file.id}_pinwold_${faceIndex}`
    if (collector.fontKey !== key) {
      collector.font = collector.fonts.get(key) ?? { name, fileId: file.id, faceIndex }
      collector.fonts.set(key, collector.font)
      collector.fontKey = key
    }
  }
  for (const character of listMarkerText(marker)) collector.addCharacter(character)
}
