import { AutoNumberScheme, BulletType } from '../../../common/base/constants/drawing-codes'
import { CBullet, CBulletType } from '../../../common/drawing/format/bullets'
import { formatLevelText, parseLevelText } from '../numbering/level-text'
import { CListDefinition, CListDefinitionProps } from '../numbering/list-definition'
import { CListInstance, CListInstanceProps } from '../numbering/list-instance'
import { CListLevel } from '../numbering/list-level'
import { formatListNumber } from '../numbering/list-number-text'
import { NumberingFormat } from '../numbering/numbering-format'
import { CParagraphIndent } from '../props/indent-spacing'
import { levelIndexes } from '../props/levels'
import { listRef } from '../props/list-ref'
import { CParagraphProps } from '../props/paragraph-props'
import { adaptIndentToBullet } from '../paragraph/bullet-indent'
import { compiledProps, surroundingsOf } from '../paragraph/compiled-props'
import type { CDocElementBase } from '../paragraph/doc-element-base'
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
/** Number of paragraphs that are searched upwards for a list to continue. */
const furthestList = 20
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
 * Returns a function that puts the paragraph into the list that begins with the typed text: the one above if the marker
 * continues it, or else a new one if this is a first marker. Returns undefined if the text begins no list.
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
  const above = listAbove(paragraph, markers)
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

/** Returns the reference to the list above that the marker continues, or undefined if it continues none. */
function listAbove(paragraph: CParagraph, markers: readonly TypedMarker[]) {
  const { numbering } = surroundingsOf(paragraph)
  let above: CDocElementBase | undefined = paragraph.previous
  for (let distance = 0; distance < furthestList && above instanceof CParagraph; distance++, above = above.previous) {
    const { NumPr: reference } = compiledProps(above).ParaPr
    const list = numbering?.findList(reference)
    if (!reference || !list) continue
    const { Lvl: level = 0 } = reference
    const { Format, LvlText = [] } = list.getLevel(level)
    const last = above.parent?.getNumbers?.(above)?.[level] ?? 0
    const continues = markers.some(
      ({ format, text, number }) =>
        format === Format &&
        formatLevelText(LvlText) === text.replace('%1', `%${level + 1}`) &&
        (format === bullet || number === last + 1),
    )
    return continues ? reference : undefined
  }
  return undefined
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
