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
import { compiledProps, surroundingsOf } from '../paragraph/compiled-props'
import type { CDocElementBase } from '../paragraph/doc-element-base'
import { CParagraph } from '../paragraph/paragraph'
import { setBullet, setListRef } from '../paragraph/paragraph-setters'

const { bullet, decimal, lowerLetter, upperLetter, lowerRoman, upperRoman } = NumberingFormat

const bulletSigns: ReadonlyMap<string, string> = new Map([
  ['*', '•'],
  ['-', '–'],
  ['>', '➢'],
])
/** Of the levels below. */
const lowerBullets = ['◦', '▪', '•']
const lowerFormats = [lowerLetter, lowerRoman, decimal]
/** A list that ended so many paragraphs above is not continued. */
const furthestList = 20
/** In mm, for each level. */
const indentStep = 12.7
const hanging = 6.35

/** A list that begins with what somebody has typed in front of a blank. */
interface TypedMarker {
  readonly format: NumberingFormat
  /** With %1 for the number. */
  readonly text: string
  readonly number: number
}

/** What the text can mean, the most likely first: "i." is a letter too. */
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

/** The number that is written like this. */
function numberOf(text: string, format: NumberingFormat): number | undefined {
  if (format === decimal) return String(Number(text)) === text ? Number(text) : undefined
  const most = 100
  for (let number = 1; number <= most; number++) if (formatListNumber(number, format) === text) return number
  return undefined
}

/**
 * What puts the paragraph into the list that begins with the text: the one above when it goes on there, else a new one if this
 * is a first marker. Undefined when it is no marker.
 */
export function findTypedList(
  paragraph: CParagraph,
  text: string,
  { withBullets, withNumbers }: { readonly withBullets: boolean; readonly withNumbers: boolean },
): (() => void) | undefined {
  const meant = readMarker(text).filter(({ format }) => (format === bullet ? withBullets : withNumbers))
  const { numbering } = surroundingsOf(paragraph)
  if (!paragraph.isInDocument) {
    const found = withNumbers ? listTriggerBullet(text) : null
    return found ? () => setBullet(paragraph, found) : undefined
  }
  if (!numbering || meant.length === 0) return undefined
  const above = listAbove(paragraph, meant)
  if (above) return () => setListRef(paragraph, above)
  const first = meant.find(({ number }) => number === 1)
  if (!first) return undefined
  return () => {
    const definition = createDefinition(first)
    const list = new CListInstance(new CListInstanceProps({ Definition: definition.id }))
    numbering.add(definition)
    numbering.add(list)
    setListRef(paragraph, listRef(list.id, 0))
  }
}

/** The place in the list above that the marker continues. */
function listAbove(paragraph: CParagraph, meant: readonly TypedMarker[]) {
  const { numbering } = surroundingsOf(paragraph)
  let above: CDocElementBase | undefined = paragraph.previous
  for (let distance = 0; distance < furthestList && above instanceof CParagraph; distance++, above = above.previous) {
    const { NumPr: reference } = compiledProps(above).ParaPr
    const list = numbering?.findList(reference)
    if (!reference || !list) continue
    const { Lvl: level = 0 } = reference
    const { Format, LvlText = [] } = list.getLevel(level)
    const last = above.parent?.getNumbers?.(above)?.[level] ?? 0
    const goesOn = meant.some(
      ({ format, text, number }) =>
        format === Format &&
        formatLevelText(LvlText) === text.replace('%1', `%${level + 1}`) &&
        (format === bullet || number === last + 1),
    )
    return goesOn ? reference : undefined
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

/** The bullet of a list in a shape that begins with the text; null when it begins none. */
export function listTriggerBullet(text: string): CBullet | null {
  const autoNum = schemes.get(text)
  return autoNum === undefined
    ? null
    : new CBullet({ bulletType: new CBulletType({ type: BulletType.number, autoNum }) })
}
