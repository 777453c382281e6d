/** Reads the types and markers of lists in pasted HTML. */
import type { CListDefinition } from '../../../word/text/numbering/list-definition'
import type { CListLevel } from '../../../word/text/numbering/list-level'
import { parseLevelText } from '../../../word/text/numbering/level-text'
import { NumberingFormat } from '../../../word/text/numbering/numbering-format'
import { CDocColor } from '../../../word/text/props/doc-color'
import { lastLevel } from '../../../word/text/props/levels'
import { allFonts } from '../../../word/text/props/run-fonts'
import { CRunProps } from '../../../word/text/props/run-props'
import type { HtmlNode } from './html-node'
import type { HtmlSource } from './html-source'
import type { StyleCascade } from './style-cascade'

const { bullet, decimal, lowerLetter, upperLetter, lowerRoman, upperRoman } = NumberingFormat

const formats: ReadonlyMap<string, NumberingFormat> = new Map(
  Object.entries({
    a: lowerLetter,
    'lower-alpha': lowerLetter,
    'lower-latin': lowerLetter,
    A: upperLetter,
    'upper-alpha': upperLetter,
    'upper-latin': upperLetter,
    i: lowerRoman,
    'lower-roman': lowerRoman,
    I: upperRoman,
    'upper-roman': upperRoman,
  }),
)

/** Returns the format of numbers in a list with a marker type, which is decimal for unknown types. */
export const numberFormatOf = (type: string): NumberingFormat => formats.get(type) ?? decimal

interface Bullet {
  readonly font: string
  readonly sign: string
}

const disc: Bullet = { font: 'Symbol', sign: '\u00b7' }
const circle: Bullet = { font: 'Courier New', sign: 'o' }
const square: Bullet = { font: 'Wingdings', sign: '\u00a7' }
const bullets: ReadonlyMap<string, Bullet> = new Map(Object.entries({ disc, circle, square }))

function usualBullet(level: number): Bullet {
  return level % 3 === 0 ? disc : level % 2 === 0 ? square : circle
}

/** Returns the marker type of a list. A type that is set on its first item has priority. */
function typeOf(list: HtmlNode, styles: StyleCascade): string {
  const item = list.children.find(({ name }) => name === 'li')
  return (item && ownTypeOf(item, styles)) ?? ownTypeOf(list, styles) ?? ''
}

/** Returns the marker type that is set on a list or an item, as in CSS or in the attribute `type`. */
export function ownTypeOf(node: HtmlNode, styles: StyleCascade): string | undefined {
  const ownStyle = styles.ownOf(node)
  // The `list-style` shorthand can also contain an image and a position.
  const short = ownStyle.get('list-style')?.split(/\s+/)
  const isType = (word: string): boolean => word === 'decimal' || formats.has(word) || bullets.has(word)
  return node.attribute('type') ?? ownStyle.get('list-style-type') ?? short?.find(isType)
}

/** Returns a key that is equal for lists with the same kind of markers and the same start number. */
export function listKindOf(list: HtmlNode, styles: StyleCascade): string {
  return [list.name === 'ol', typeOf(list, styles), list.attribute('start')].join()
}

/**
 * Gives a level of a definition the markers of `list`. Numbered lists also set all deeper levels, until an inner list
 * changes them.
 */
export function setListKind(definition: CListDefinition, level: number, list: HtmlNode, styles: StyleCascade): void {
  const type = typeOf(list, styles)
  if (list.name !== 'ol') {
    const { font, sign } = bullets.get(type.toLowerCase()) ?? usualBullet(level)
    changeLevels(definition, level, level, () => ({
      Format: bullet,
      LvlText: parseLevelText(sign, level),
      TextPr: new CRunProps({ RFonts: allFonts(font) }),
    }))
    return
  }
  const start = Number(list.attribute('start') ?? 1)
  changeLevels(definition, level, lastLevel, index => ({
    Format: numberFormatOf(type),
    LvlText: parseLevelText(`%${index + 1}.`, index),
    TextPr: new CRunProps(),
    Start: index === level && Number.isInteger(start) && start >= 0 ? start : 1,
  }))
}

function changeLevels(
  definition: CListDefinition,
  first: number,
  last: number,
  change: (index: number) => Partial<Pick<CListLevel, 'Format' | 'LvlText' | 'TextPr' | 'Start'>>,
): void {
  const props = definition.props.copy()
  props.Levels = props.Levels?.map((level, index) =>
    index < first || index > last ? level : Object.assign(level.copy(), change(index)).share(),
  )
  definition.props = props.share()
}

/**
 * Formats the markers of a level like the text of `item`, but not bold, italic, underlined or in the colour of a link.
 */
export function formatMarkers(definition: CListDefinition, level: number, item: HtmlNode, source: HtmlSource): void {
  const known = definition.props.Levels?.[level]
  let text = item
  for (let inner = firstText(text); inner; inner = firstText(text)) text = inner
  if (text === item || !known) return
  const look = source.lookOf(text, item).copy()
  look.Bold = look.BoldCS = look.Italic = look.ItalicCS = look.Underline = undefined
  if (text.name === 'a' && look.Color) look.Color = new CDocColor({ r: 0, g: 0, b: 0, Auto: false })
  if (known.Format === bullet) look.RFonts = known.TextPr.RFonts
  if (!look.isEqual(known.TextPr)) changeLevels(definition, level, level, () => ({ TextPr: look }))
}

/**
 * Returns the first child element, or undefined if it is a list, table, picture or line break. Inner lists have their
 * own markers.
 */
function firstText({ children }: HtmlNode): HtmlNode | undefined {
  const first = children.find(({ isElement }) => isElement)
  return first && !/^(?:ul|ol|table|br|img)$/.test(first.name) ? first : undefined
}
