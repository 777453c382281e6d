import { fontRegistry } from '../../../common/libfont/font-registry'
import type { TextDirection } from '../../../common/libfont/font-types'
import type { StyledFace } from '../../../common/libfont/styled-face'
import { VertAlign, type CRunProps } from '../props/run-props'
import { scriptSizeFactor } from '../props/text-constants'
import type { CListInstance } from './list-instance'
import { formatListNumber } from './list-number-text'
import {
  drawShapedMarker,
  readableMarker,
  shapeMarker,
  shownFace,
  type MarkerPiece,
  type MarkerRenderer,
  type ShapedMarker,
} from './shaped-marker'

/** Everything that determines the marker of a paragraph in a list. */
export interface ListMarker {
  readonly list: CListInstance
  /** Index of the level, 0 to 8. */
  readonly level: number
  /** Numbers of the nine levels, as returned by `CListNumberingCalc`. */
  readonly numbers: readonly number[]
  /** Compiled text properties of the marker. The fonts have names instead of references to a theme. */
  readonly props: Readonly<CRunProps>
  /** Direction of the paragraph. Missing means from left to right. */
  readonly direction?: TextDirection | undefined
}

/** Draws the marker in the brush colour. The left end of its baseline is at (x, y), in mm. */
export function drawListMarker(marker: ListMarker, renderer: MarkerRenderer, x: number, y: number): void {
  drawShapedMarker(shapeListMarker(marker), renderer, x, y)
}

/** Returns the width of the marker and its height above the baseline, in mm. */
export function measureListMarker(marker: ListMarker): { readonly width: number; readonly ascent: number } {
  return shapeListMarker(marker)
}

function shapeListMarker(marker: ListMarker): ShapedMarker {
  const { props, direction } = marker
  const scale = (props.VertAlign ?? VertAlign.Baseline) === VertAlign.Baseline ? 1 : scriptSizeFactor
  return shapeMarker(props, piecesOf(marker), { scale, direction })
}

/** Returns the marker as plain text. */
export function listMarkerText(marker: ListMarker): string {
  return readableMarker(marker.props, piecesOf(marker))
    .map(({ character }) => character)
    .join('')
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

/** A font file, as described for renderers that collect text. */
export interface CollectedFont {
  readonly name: string
  readonly fileId: string
  readonly faceIndex: number
}

/** A renderer that collects text. */
interface TextCollector {
  /** Key of the current font. It changes if the next characters have a different font. */
  fontKey: string
  font: CollectedFont | undefined
  /** All fonts that were used, by their keys. */
  readonly fonts: Map<string, CollectedFont>
  addCharacter(character: string): void
}

/** Adds the characters of the marker to the collector, each with the font that shows it. */
export function writeListMarkerText(marker: ListMarker, collector: TextCollector): void {
  for (const sign of readableMarker(marker.props, piecesOf(marker))) {
    const face = shownFace(sign)
    if (face) useFont(collector, face)
    collector.addCharacter(sign.character)
  }
}

function useFont(collector: TextCollector, { family: name, style }: StyledFace): void {
  const location = fontRegistry.findFamily(name)?.getFileForStyle(style)
  if (!location) return
  const { file, faceIndex } = location
  const key = `${file.id}_pinwold_${faceIndex}`
  if (collector.fontKey === key) return
  collector.font = collector.fonts.get(key) ?? { name, fileId: file.id, faceIndex }
  collector.fonts.set(key, collector.font)
  collector.fontKey = key
}
