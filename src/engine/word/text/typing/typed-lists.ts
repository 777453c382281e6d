import { AutoNumberScheme, BulletType } from '../../../common/base/constants/drawing-codes'
import { CBullet, CBulletType } from '../../../common/drawing/format/bullets'
import type { BlockElement } from '../block-element'
import { formatLevelText, parseLevelText } from '../numbering/level-text'
import { CListDefinition, CListDefinitionProps } from '../numbering/list-definition'
import { CListInstance, CListInstanceProps } from '../numbering/list-instance'
import { CListLevel } from '../numbering/list-level'
import { formatListNumber } from '../numbering/list-number-text'
import { NumberingFormat } from '../numbering/numbering-format'
import { CParagraphIndent } from '../props/indent-spacing'
import { levelIndexes } from '../props/levels'
import { listRef, type CListRef } from '../props/list-ref'
import { CParagraphProps } from '../props/paragraph-props'
import { adaptIndentToBullet } from '../paragraph/bullet-indent'
import { compiledProps, surroundingsOf } from '../paragraph/compiled-props'
import { CParagraph } from '../paragraph/paragraph'
import { enterList, setBullet } from '../paragraph/paragraph-setters'

const { bullet, decimal, lowerLetter, upperLetter, lowerRoman, upperRoman } = NumberingFormat

const bulletSigns: ReadonlyMap<string, string> = new Map([
  ['*', '•'],
  ['-', '–'],
  ['>', '➢'],
])
/** Bullets of the levels below the first, which repeat. */
const lowerBullets = ['◦', '▪', '•']
/** Number formats of the levels below the first, which repeat. */
const lowerFormats = [lowerLetter, lowerRoman, decimal]
/** Indent that each level adds, in mm. */
const indentStep = 12.7
/** Space for the marker to the left of the text, in mm. */
const hanging = 6.35

/** List marker that was typed before a space, such as "1." or "*". */
interface TypedMarker {
  readonly format: NumberingFormat
  /** Text of the marker, with %1 instead of the number. */
  readonly text: string
  readonly number: number
}

/** Returns what the text can mean, the most likely meaning first: "i." is a Roman number, but can be a letter too. */
function readMarker(text: string): readonly TypedMarker[] {
  const sign = bulletSigns.get(text)
  if (sign) return [{ format: bullet, text: sign, number: 1 }]
  const [, open = '', value = '', close = ''] = /^(\(?)(\d{1,4}|[a-zA-Z]{1,8})([.)])$/.exec(text) ?? []
  if (value === '' || (open !== '' && close !== ')')) return []
  const formats = /\d/.test(value)
    ? [decimal]
    : value === value.toLowerCase()
      ? [lowerRoman, lowerLetter]
      : [upperRoman, upperLetter]
  return formats.flatMap(format => {
    const number = numberOf(value, format)
    return number === undefined ? [] : [{ format, text: `${open}%1${close}`, number }]
  })
}

/** Returns the number that has this text in the given format. Letters and Roman numbers are recognised up to 100. */
function numberOf(text: string, format: NumberingFormat): number | undefined {
  if (format === decimal) return String(Number(text)) === text ? Number(text) : undefined
  const most = 100
  for (let number = 1; number <= most; number++) if (formatListNumber(number, format) === text) return number
  return undefined
}

/**
 * Returns a function that puts the paragraph into the list that begins with the typed text: one above if the number
 * continues it, or else a new one if this is a bullet or a first number. Returns undefined if the text begins no list.
 */
export function findTypedList(
  paragraph: CParagraph,
  text: string,
  { withBullets, withNumbers }: { readonly withBullets: boolean; readonly withNumbers: boolean },
): (() => void) | undefined {
  const markers = readMarker(text).filter(({ format }) => (format === bullet ? withBullets : withNumbers))
  const { numbering } = surroundingsOf(paragraph)
  if (!paragraph.isInDocument) {
    const isNumbered = compiledProps(paragraph).ParaPr.Bullet?.bulletType.type === BulletType.number
    const found = withNumbers && !isNumbered ? listTriggerBullet(text) : null
    if (!found) return undefined
    return () => {
      setBullet(paragraph, found)
      adaptIndentToBullet(paragraph)
    }
  }
  if (!numbering || markers.length === 0) return undefined
  const above = markers[0]?.format === bullet ? undefined : listAbove(paragraph, markers)
  if (above) return () => enterList(paragraph, above)
  const first = markers.find(({ number }) => number === 1)
  if (!first) return undefined
  return () => {
    const definition = createDefinition(first)
    const list = new CListInstance(new CListInstanceProps({ Definition: definition.id }))
    numbering.add(definition)
    numbering.add(list)
    enterList(paragraph, listRef(list.id, 0))
  }
}

/**
 * Returns the reference to the nearest list above that one of the numbers continues, or undefined if they continue none.
 * Text never continues the numbers of headings, and headings only those of their level.
 */
function listAbove(paragraph: CParagraph, markers: readonly TypedMarker[]): Readonly<CListRef> | undefined {
  const { numbering } = surroundingsOf(paragraph)
  const { outlineLevel } = compiledProps(paragraph).ParaPr
  /** Highest level found so far of each definition. The levels below it begin again after that item. */
  const levels = new Map<CListDefinition, number>()
  for (const above of paragraphsUpwards(paragraph.previous)) {
    const { numPr: reference } = above
    const list = numbering?.findList(reference)
    const numbers = above.parent?.getNumbers?.(above)
    if (!reference || !list?.definition || !numbers) continue
    const { Lvl: level = 0 } = reference
    // Lists with the same definition are counted together.
    if (level >= (levels.get(list.definition) ?? Infinity)) continue
    levels.set(list.definition, level)
    if (compiledProps(above).ParaPr.outlineLevel !== outlineLevel) continue
    const { Format, LvlText = [] } = list.getLevel(level)
    const continues = markers.some(
      ({ format, text, number }) =>
        format === Format &&
        formatLevelText(LvlText) === text.replace('%1', `%${level + 1}`) &&
        number === (numbers[level] ?? 0) + 1,
    )
    if (continues) return reference
  }
  return undefined
}

/** Yields the paragraphs from the end of `last` up to the start of its text, also those in tables. */
function* paragraphsUpwards(last: BlockElement | undefined): Generator<CParagraph> {
  for (let element = last; element; element = element.previous) {
    if (element instanceof CParagraph) yield element
    else for (const { content } of element.getContainers().toReversed()) yield* paragraphsUpwards(content.at(-1))
  }
}

function createDefinition({ format, text }: TypedMarker): CListDefinition {
  const Levels = levelIndexes.map(level => {
    const isFirst = level === 0
    const lower = (level - 1) % lowerFormats.length
    const ownText = isFirst ? text : format === bullet ? (lowerBullets[lower] ?? '•') : `%${level + 1}.`
    return new CListLevel({
      Format: isFirst || format === bullet ? format : lowerFormats[lower],
      LvlText: parseLevelText(ownText, level),
      ParaPr: new CParagraphProps({
        Ind: new CParagraphIndent({ Left: indentStep * (level + 1), FirstLine: -hanging }),
      }),
    })
  })
  return new CListDefinition(new CListDefinitionProps({ Levels }))
}

const { alphaLcParenBoth, alphaLcParenR, alphaLcPeriod, alphaUcParenBoth, alphaUcParenR, alphaUcPeriod } =
  AutoNumberScheme
const { arabicParenBoth, arabicParenR, arabicPeriod } = AutoNumberScheme
const { romanLcParenBoth, romanLcParenR, romanLcPeriod, romanUcParenBoth, romanUcParenR, romanUcPeriod } =
  AutoNumberScheme

const schemes: ReadonlyMap<string, AutoNumberScheme> = new Map([
  ...([
    ['(a)', alphaLcParenBoth],
    ['a)', alphaLcParenR],
    ['a.', alphaLcPeriod],
  ] as const),
  ...([
    ['(A)', alphaUcParenBoth],
    ['A)', alphaUcParenR],
    ['A.', alphaUcPeriod],
  ] as const),
  ...([
    ['(1)', arabicParenBoth],
    ['1)', arabicParenR],
    ['1.', arabicPeriod],
  ] as const),
  ...([
    ['(i)', romanLcParenBoth],
    ['i)', romanLcParenR],
    ['i.', romanLcPeriod],
  ] as const),
  ...([
    ['(I)', romanUcParenBoth],
    ['I)', romanUcParenR],
    ['I.', romanUcPeriod],
  ] as const),
])

/** Returns the numbering of a list in a shape that begins with the typed text, or null if it begins none. */
export function listTriggerBullet(text: string): CBullet | null {
  const autoNum = schemes.get(text)
  return autoNum === undefined
    ? null
    : new CBullet({ bulletType: new CBulletType({ type: BulletType.number, autoNum }) })
}
