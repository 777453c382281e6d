/*
 * Turns a tree of MathML nodes into the syntax nodes of a formula by recursive descent. `readItem`
 * decides by the name of an element and passes rows to `readItems`, which looks at neighbours to
 * find brackets, large operators and functions with their arguments. The two call each other for
 * nested content. The look, a run with the inherited formatting, is handed down and replaced where
 * an element has formatting attributes of its own. Where an element lacks children, such as a
 * fraction without a denominator, the slot is empty, so that incomplete markup still gives a
 * formula.
 */
import { presetColorTable } from '../../../common/drawing/format/preset-colors'
import { CDocColor } from '../../text/props/doc-color'
import { CRunProps } from '../../text/props/run-props'
import type { CTextRun } from '../../text/run/text-run'
import { MathKind } from '../math-kinds'
import { FractionKind, LimitKind, MathSide, SubSupKind, CMathBorderBoxProps } from '../objects/object-props'
import { applySign, mathLineBreak } from '../text/math-elements'
import { MathStyle } from '../text/math-letter-styles'
import { createMathRun } from '../text/math-run-props'
import { getStyledLetter, LetterStyle } from '../text/styled-letters'
import { phantomOf } from './box-forms'
import { findPartners } from './bracket-partners'
import { elementsOf, localName, textOf, type MarkupNode } from './markup-node'
import {
  accent,
  bar,
  delimiter,
  fraction,
  functionOf,
  groupCharacter,
  matrix,
  naryOperator,
  radical,
  withLimit,
  withScripts,
  type MathRow,
  type MathSyntaxNode,
  type MathTextNode,
} from './syntax-nodes'
import { isFunctionName } from './tables/function-names'
import { sideOfGroupSign, tokenKindOf } from './token-kinds'

/** Reads MathML. Unknown elements are replaced by their content. */
export function readMathML(root: MarkupNode): MathRow {
  return readItem(root, undefined)
}

/**
 * These signs have meaning but no shape. `readItem` drops them, so `readItems` has to look for the
 * apply sign before it reads the elements one by one.
 */
const invisibleSigns = /^[\u2061-\u2064]$/

/**
 * Undefined stands for the formatting of new text, until an element sets a size or colour.
 */
type Look = CTextRun | undefined

const isSign = (node: MarkupNode | undefined): boolean => node !== undefined && localName(node) === 'mo'

/** Returns the only element of a row, or the item itself if it isn't a row with one element. */
function withoutRow(item: MarkupNode): MarkupNode {
  // Works through nested rows too, so that an operator in two rows of its own is still recognized.
  // An empty row has no `only` and is returned as it is.
  const [only, ...others] = localName(item) === 'mrow' ? elementsOf(item) : []
  return only && others.length === 0 ? withoutRow(only) : item
}

/** Whether an element is an operator that is written as a word, such as "mod" or "max". */
const isWordSign = (item: MarkupNode): boolean => isSign(item) && /^\p{L}[\p{L}\s]*\p{L}$/u.test(textOf(item))

/** Whether an element is the name of a function that is written as an operator, also with limits or scripts. */
function isFunctionSign(item: MarkupNode): boolean {
  // A plain "lim" is looked up directly. For "lim" with something below it, the base is unwrapped
  // and tested in the same way, which also covers scripts within scripts.
  if (isSign(item)) return isFunctionName(textOf(item))
  const [base] = scripted.has(localName(item)) ? elementsOf(item) : []
  return base !== undefined && isFunctionSign(withoutRow(base))
}

const scripted: ReadonlySet<string> = new Set(['msub', 'msup', 'msubsup', 'munder', 'mover', 'munderover'])

/**
 * Reads consecutive elements. Brackets contain the elements between them, large operators and functions the next
 * element.
 */
function readItems(nodes: readonly MarkupNode[], look: Look): MathRow {
  // Single-element rows are unwrapped first because all tests below look at the name of the item
  // itself: a bracket inside a row of its own would not be seen as an operator.
  const items = nodes.map(withoutRow)
  const fence = readFence(items, look)
  if (fence) return [fence]
  // Growing and fixed brackets are matched separately, so one kind never closes the other. Only
  // growing pairs become delimiters. Fixed pairs stay text, but still show how far an argument
  // reaches.
  const partners = partnersIn(items, true)
  const plainPartners = partnersIn(items, false)
  // Gives the index of the closing bracket for an opening one. For other elements the result is
  // not greater than their own index, which callers use as the test for "opens no group".
  const endOf = (index: number): number => Math.max(partners[index] ?? -1, plainPartners[index] ?? -1)
  const readRange = (from: number, to: number): MathRow => {
    const row: MathSyntaxNode[] = []
    for (let i = from; i < to; i++) {
      const [item, next] = [items[i]!, items[i + 1]]
      const partner = partners[i]!
      // A closing bracket has a partner before it, so only opening ones pass. The partner must
      // also lie within the range, because a range can end inside a pair of the other kind.
      if (partner > i && partner < to) {
        row.push(delimiter({ begin: textOf(item), end: textOf(items[partner]!) }, readRange(i + 1, partner)))
        // The loop then steps past the closing bracket, which `delimiter` has already received as
        // text.
        i = partner
        continue
      }
      // The apply sign counts only if something follows it within the range. It makes a function
      // of any element before it, even if the name is not a known one.
      const isApplied = i + 2 < to && isSign(next) && textOf(next!) === applySign
      const operator = findOperator(item)
      if (isApplied || operator || isFunctionSign(item)) {
        const start = isApplied ? i + 2 : i + 1
        // The argument is one element, or a whole group if it starts with a bracket. With "sin",
        // the apply sign, "(", "x" and ")" at 0 to 4, `start` is 2, `endOf(2)` is 4 and `end` is
        // 5.
        const end = start < to ? Math.max(endOf(start), start) + 1 : start
        // A sign that opens no group and names no function, such as "=" or "+", ends the search,
        // so that "∑ =" does not take the equals sign as its body. After an explicit apply sign, a
        // function does take such a sign.
        const endsHere = isSign(items[start]) && endOf(start) <= start && !isFunctionSign(items[start]!)
        const argument = endsHere && (operator || !isApplied) ? [] : readRange(start, Math.min(end, to))
        const isTaken = argument.length > 0
        // A large operator becomes an object even without a body. A known function name without an
        // argument stays ordinary content.
        if (operator) row.push(readOperator(operator, argument, look))
        else if (isApplied || isTaken) row.push(functionOf(readItem(item, look), argument))
        else for (const node of readItem(item, look)) row.push(node)
        // Continues at the last element of the argument, since the loop adds one. Without an
        // argument, only a used apply sign is skipped, so that the element behind it is read on
        // its own.
        i = isTaken ? Math.min(end, to) - 1 : isApplied ? i + 1 : i
        continue
      }
      // Words need blanks, as "x mod y" would otherwise run together. Signs such as "+" get none
      // here.
      const [before, behind] = isWordSign(item) ? gapsAround(item, look) : []
      if (before) row.push(before)
      for (const node of readItem(item, look)) row.push(node)
      if (behind) row.push(behind)
    }
    return row
  }
  return readRange(0, items.length)
}

/** Returns the blanks before and after an operator that is a word. Undefined where there is none. */
function gapsAround(item: MarkupNode, look: Look): readonly (MathTextNode | undefined)[] {
  // The usual gap of other words is 5/18 em, for which `blankOf` gives U+2005. An attribute of "0"
  // gives no blank, and so no node.
  const usual = isFunctionName(textOf(item)) ? '0' : 'thickmathspace'
  return ['lspace', 'rspace'].map(side => {
    const text = blankOf(item.attributes.get(side) ?? usual)
    return text === '' ? undefined : { text, style: look }
  })
}

/**
 * Returns for each element the index of its matching bracket, or -1. Only brackets that grow with their content are
 * considered, or only those that don't.
 */
function partnersIn(items: readonly MarkupNode[], grow: boolean): Int32Array {
  return findPartners(
    items.map(item => {
      // Text of elements that aren't operators is left out, so a bracket inside an identifier or a
      // text never takes part in the matching.
      const text = isSign(item) ? textOf(item) : ''
      const kind = tokenKindOf(text)
      // A missing attribute counts as growing. Only an explicit "false" puts a bracket into the
      // other group.
      const grows = item.attributes.get('stretchy') !== 'false'
      // Brackets of the group that isn't wanted become "other" instead of being removed, so that
      // the indexes still fit `items`.
      return { kind: ['open', 'close', 'bar', 'operator'].includes(kind) && grows === grow ? kind : 'other', text }
    }),
  )
}

/**
 * Reads a row with a bracket on one side only. The other side has an empty operator, or there is only a table beside
 * the bracket. Returns undefined for other rows.
 */
function readFence(items: readonly MarkupNode[], look: Look): MathSyntaxNode | undefined {
  // Only the outer ends of the whole row are considered, before any pairs are matched, since a
  // one-sided bracket has no partner to find.
  const [first, last] = [items[0], items.at(-1)]
  if (!first || !last || items.length < 2) return undefined
  // An empty string means an operator without a sign, and undefined means no operator at all. Only
  // the first stands for an invisible side.
  const [begin, end] = [first, last].map(item => (isSign(item) ? textOf(item) : undefined))
  const isBracket = (sign: string | undefined): sign is string =>
    sign !== undefined && ['open', 'close', 'bar'].includes(tokenKindOf(sign))
  // The first and last elements are the two sides, so only the elements between them are the
  // content.
  if (begin === '' && isBracket(end)) return delimiter({ begin, end }, readItems(items.slice(1, -1), look))
  if (end === '' && isBracket(begin)) return delimiter({ begin, end }, readItems(items.slice(1, -1), look))
  // From here on, exactly two elements are left: a left brace followed by a table gives the form
  // for cases, with nothing on its right side.
  if (items.length > 2) return undefined
  if (isBracket(begin) && localName(last) === 'mtable') return delimiter({ begin, end: '' }, readItem(last, look))
  return isBracket(end) && localName(first) === 'mtable'
    ? delimiter({ begin: '', end }, readItem(first, look))
    : undefined
}

/**
 * The limits are still nodes here. They are read in `readOperator`, once it is clear that the
 * element is a large operator.
 */
interface Operator {
  readonly sign: MarkupNode
  readonly lower?: MarkupNode | undefined
  readonly upper?: MarkupNode | undefined
}

/** Finds a large operator such as ∑ with its limits, which can be in different kinds of elements. */
function findOperator(item: MarkupNode): Operator | undefined {
  // Innermost step of the search: the bare sign, without limits.
  if (isSign(item)) return tokenKindOf(textOf(item)) === 'nary' ? { sign: item } : undefined
  const isAbove = ['msup', 'mover'].includes(localName(item))
  if (!isAbove && !['msub', 'munder', 'msubsup', 'munderover'].includes(localName(item))) return undefined
  // The base can itself be an operator with one limit. If ∑ has "n" above it and that whole has
  // "i=1" below it, the inner call finds `upper` and this one adds `lower`.
  const [base, first, second] = elementsOf(item)
  const inner = base && findOperator(withoutRow(base))
  if (!inner) return undefined
  // An element for both places supplies both limits. One that is only below has no `second`, so an
  // upper limit found further inside is kept.
  return isAbove ? { ...inner, upper: first } : { ...inner, lower: first, upper: second ?? inner.upper }
}

function readOperator({ sign, lower, upper }: Operator, body: MathRow, look: Look): MathSyntaxNode {
  // A limit that is absent stays undefined, which differs from one that is there but empty.
  const scripts = { lower: lower && readItem(lower, look), upper: upper && readItem(upper, look) }
  return naryOperator(textOf(sign), scripts, body)
}

/**
 * Containers whose children are read as one row. One without child elements falls through to the
 * default case of `readItem`, where its own text is read.
 */
const rows: ReadonlySet<string> = new Set(['mrow', 'mstyle', 'mpadded', 'math', 'mtd', 'merror'])

/** Letter styles for the values of "mathvariant". Letters of other alphabets are separate characters. */
const variants: ReadonlyMap<string, MathStyle | { readonly letters: LetterStyle }> = new Map<
  string,
  MathStyle | { readonly letters: LetterStyle }
>([
  ['normal', MathStyle.Plain],
  ['bold', MathStyle.Bold],
  ['italic', MathStyle.Italic],
  ['bold-italic', MathStyle.BoldItalic],
  ['double-struck', { letters: LetterStyle.DoubleStruck }],
  ['script', { letters: LetterStyle.Script }],
  ['bold-script', { letters: LetterStyle.BoldScript }],
  ['fraktur', { letters: LetterStyle.Fraktur }],
  ['bold-fraktur', { letters: LetterStyle.BoldFraktur }],
  ['sans-serif', { letters: LetterStyle.SansSerif }],
  ['bold-sans-serif', { letters: LetterStyle.SansSerifBold }],
  ['sans-serif-italic', { letters: LetterStyle.SansSerifItalic }],
  ['sans-serif-bold-italic', { letters: LetterStyle.SansSerifBoldItalic }],
  ['monospace', { letters: LetterStyle.Monospace }],
])

/**
 * Splits by code points, so a letter outside the basic plane counts as one character. Values of
 * "mathvariant" that choose another alphabet change the characters themselves, and a character
 * without a counterpart there stays as it is. The other values only set `letters`.
 */
function readToken(item: MarkupNode, look: Look): MathRow {
  const text = textOf(item)
  const characters = Array.from(text)
  const variant = variants.get(item.attributes.get('mathvariant') ?? '')
  if (typeof variant === 'object') {
    const letters = characters.map(letter => getStyledLetter(letter.codePointAt(0)!, variant.letters))
    return [
      {
        text: characters.map((letter, i) => String.fromCodePoint(letters[i] ?? letter.codePointAt(0)!)).join(''),
        style: look,
      },
    ]
  }
  // An identifier of several letters, such as "sin", is upright unless "mathvariant" says
  // otherwise. For a single "x" the style is left open.
  const isName = (characters.length > 1 && localName(item) === 'mi') || isWordSign(item)
  return text === '' ? [] : [{ text, style: look, letters: variant ?? (isName ? MathStyle.Plain : undefined) }]
}

function readItem(item: MarkupNode, outer: Look): MathRow {
  // Taken before the children are read, so that they inherit it.
  const look = lookOf(item, outer)
  const name = localName(item)
  const children = elementsOf(item)
  // For elements in which the position of a child gives its role. It is a function so that
  // children are read only in the cases that need them one by one.
  const slots = (): readonly MathRow[] => children.map(child => readItem(child, look))
  if (rows.has(name) && children.length > 0) return readItems(children, look)
  switch (name) {
    case 'mi':
    case 'mn':
      return readToken(item, look)
    case 'mo':
      return invisibleSigns.test(textOf(item)) ? [] : readToken(item, look)
    case 'mtext':
    case 'ms':
      // Unlike in `textOf`, blanks at the ends are kept, reduced to one, because they separate the
      // words from the formula beside them.
      return [{ text: item.innerText.replace(/\s+/g, ' '), style: look, isOrdinary: true }]
    case 'mspace': {
      if (item.attributes.get('linebreak') === 'newline') return [{ text: mathLineBreak, style: look }]
      // A negative width, such as "-0.1em", is nearest to zero and gives nothing.
      const blank = blankOf(item.attributes.get('width'))
      return blank === '' ? [] : [{ text: blank, style: look }]
    }
    case 'semantics':
    case 'maction':
      // The first child is the formula. The others are alternatives or notes and would repeat it.
      return children[0] ? readItem(children[0], look) : []
    case 'annotation':
    case 'annotation-xml':
    case 'mprescripts':
    case 'none':
      // "none" has to give an empty row, as it fills a free place in the pairs of
      // `readManyScripts`.
      return []
    case 'mfrac': {
      const [numerator = [], denominator = []] = slots()
      const hasBar = !/^0(\D|$)/.test(item.attributes.get('linethickness') ?? '')
      // A skewed fraction takes precedence over the thickness of the bar.
      const isSkewed = item.attributes.get('bevelled') === 'true'
      return [
        fraction(
          numerator,
          denominator,
          isSkewed ? FractionKind.Skewed : hasBar ? FractionKind.Bar : FractionKind.NoBar,
        ),
      ]
    }
    case 'msqrt':
      return [radical(readItems(children, look))]
    case 'mroot': {
      // Without exactly two children, it is unclear which is the degree. All of them become the
      // base, and the degree is an empty slot.
      if (children.length !== 2) return [radical(readItems(children, look), [])]
      const [base = [], degree = []] = slots()
      return [radical(base, degree)]
    }
    case 'msub':
    case 'msup':
    case 'msubsup': {
      const [base = [], first = [], second = []] = slots()
      const scripts =
        name === 'msubsup' ? { lower: first, upper: second } : name === 'msub' ? { lower: first } : { upper: first }
      return [withScripts(base, scripts)]
    }
    case 'mmultiscripts':
      return readManyScripts(children, look)
    case 'munder':
    case 'mover':
    case 'munderover':
      return readUnderOver(name, slots(), children)
    case 'mfenced': {
      const { attributes } = item
      // Takes the first character only, which then separates all parts. If the attribute is empty,
      // there is no separator, and the children are joined in one slot. Without children there is
      // one empty slot.
      const [separator] = (attributes.get('separators') ?? ',').trim()
      // An attribute that is present but empty keeps its side invisible. The parentheses are used
      // only where the attribute is missing.
      const brackets = { begin: attributes.get('open') ?? '(', end: attributes.get('close') ?? ')', separator }
      const parts = slots()
      return [delimiter(brackets, ...(separator !== undefined && parts.length > 0 ? parts : [parts.flat()]))]
    }
    case 'menclose':
      return [readEnclosed(item.attributes.get('notation') ?? 'longdiv', readItems(children, look))]
    case 'mphantom':
      return [phantomOf(readItems(children, look), 0)]
    case 'mtable':
      return [matrix(readTable(children, look))]
    default:
      // An unknown element with children is treated as a row, and one without children as a token,
      // so no text is lost.
      return children.length > 0 ? readItems(children, look) : readToken(item, look)
  }
}

/**
 * The scripts come in pairs of lower and upper, first those behind the base, then, after
 * "mprescripts", those before it. Each pair encloses the result so far, so the later pairs are
 * further outside. A missing second half counts as empty.
 */
function readManyScripts([base, ...scripts]: readonly MarkupNode[], look: Look): MathRow {
  const pre = scripts.findIndex(script => localName(script) === 'mprescripts')
  const behind = pre < 0 ? scripts : scripts.slice(0, pre)
  const before = pre < 0 ? [] : scripts.slice(pre + 1)
  let row = base ? readItem(base, look) : []
  for (let i = 0; i < behind.length; i += 2) {
    const [lower, upper] = [behind[i], behind[i + 1]].map(script => (script ? readItem(script, look) : []))
    // An empty half is left out here, so that a single script doesn't bring an empty slot with it.
    row = [withScripts(row, lower!.length === 0 ? { upper } : upper!.length === 0 ? { lower } : { lower, upper })]
  }
  for (let i = 0; i < before.length; i += 2) {
    const [lower = [], upper = []] = [before[i], before[i + 1]].map(script => (script ? readItem(script, look) : []))
    row = [withScripts(row, { lower, upper }, SubSupKind.Pre)]
  }
  return row
}

/** Blanks with their widths, in em. */
const blanks = [
  ['', 0],
  ['\u200a', 1 / 18],
  ['\u2009', 3 / 18],
  ['\u205f', 4 / 18],
  ['\u2005', 5 / 18],
  ['\u2002', 1 / 2],
  ['\u2003', 1],
] as const

/**
 * The position plus one is the width in eighteenths of an em: "thin" is third and gives 3/18.
 */
const namedWidths = ['veryverythin', 'verythin', 'thin', 'medium', 'thick', 'verythick', 'veryverythick']
/**
 * An em is taken as 16 px or 12 pt. Units that aren't listed count as zero in `blankOf`.
 */
const emPerUnit: Readonly<Record<string, number>> = { em: 1, ex: 1 / 2, px: 1 / 16, pt: 1 / 12 }

/** Returns the blank that comes nearest to a width such as "0.2em" or "thinmathspace". */
function blankOf(width = '0'): string {
  const [, number = '', unit = ''] = /^([-\d.]+)\s*([a-z]+)$/.exec(width.trim()) ?? []
  const named = namedWidths.indexOf(width.trim().replace(/mathspace$/, '')) + 1
  // The final `|| 0` turns the NaN of an unreadable number into no width.
  const widthInEm = named > 0 ? named / 18 : parseFloat(number) * (emPerUnit[unit] ?? 0) || 0
  const difference = ([, size]: (typeof blanks)[number]): number => Math.abs(size - widthInEm)
  // "0.2em" is 0.033 from 3/18 and 0.022 from 4/18, so it gives U+205F. On a tie the narrower
  // blank stays, and widths above 1 em give the em space.
  return blanks.reduce((best, blank) => (difference(blank) < difference(best) ? blank : best))[0]
}

/** Combining accents for the characters that MathML places above a letter. */
const accents: ReadonlyMap<string, string> = new Map([
  ['^', '\u0302'],
  ['ˆ', '\u0302'],
  ['~', '\u0303'],
  ['˜', '\u0303'],
  ['´', '\u0301'],
  ['ˊ', '\u0301'],
  ['`', '\u0300'],
  ['ˋ', '\u0300'],
  ['˘', '\u0306'],
  ['˚', '\u030a'],
  ['¯', '\u0305'],
  ['ˉ', '\u0305'],
  ['‾', '\u0305'],
  ['˙', '\u0307'],
  ['¨', '\u0308'],
  ['ˇ', '\u030c'],
  ['→', '\u20d7'],
  ['⃗', '\u20d7'],
])

/**
 * Below a base, each of these makes a bar. Above it only "―" does, and the others are looked up as
 * accents.
 */
const lines = '_¯‾―▁\u0332'

function readUnderOver(
  name: string,
  [base = [], first = [], second]: readonly MathRow[],
  nodes: readonly MarkupNode[],
): MathRow {
  // Goes from the most specific form to the most general: bar, accent, group character, limit. The
  // first three need only the sign of the script, and its content `script` is used only for a
  // limit.
  const around = (inside: MathRow, script: MathRow, node: MarkupNode | undefined, isAbove: boolean): MathRow => {
    const sign = node ? textOf(node) : ''
    // The test for an empty sign is needed because every string includes the empty one.
    if (sign !== '' && lines.includes(sign) && (!isAbove || sign === '―')) {
      return [bar(inside, isAbove ? MathSide.Top : MathSide.Bottom)]
    }
    const mark = accents.get(sign) ?? (tokenKindOf(sign) === 'accent' ? sign : undefined)
    if (isAbove && mark) return [accent(inside, mark)]
    const side = isAbove ? MathSide.Top : MathSide.Bottom
    if (sideOfGroupSign(sign)) return [groupCharacter(inside, sign, side)]
    return [withLimit(inside, script, isAbove ? LimitKind.Upper : LimitKind.Lower)]
  }
  // With two scripts, the lower one is applied first, and the upper one encloses the result.
  const result = around(base, first, nodes[1], name === 'mover')
  return second ? around(result, second, nodes[2], true) : result
}

function readTable(children: readonly MarkupNode[], look: Look): MathRow[][] {
  // A child that isn't a row becomes a row with one cell. Rows nested in a row are lifted out
  // behind it: a row with cell "a" and an inner row with cell "b" gives [[a], [b]]. A row that
  // holds only other rows leaves no empty row of its own.
  return children.flatMap(row => {
    const name = localName(row)
    if (name !== 'mtr' && name !== 'mlabeledtr') return [[readItem(row, look)]]
    const cells = elementsOf(row)
    const inner = cells.filter(cell => localName(cell) === 'mtr')
    const rowItems = cells.filter(cell => !inner.includes(cell)).map(cell => readItem(cell, look))
    const others = readTable(inner, look)
    return rowItems.length === 0 && inner.length > 0 ? others : [rowItems, ...others]
  })
}

function readEnclosed(notation: string, base: MathRow): MathSyntaxNode {
  // The attribute can list several notations, separated by blanks, and their lines add up. Only
  // "radical" replaces them all.
  const signs = new Set(notation.split(/\s+/))
  if (signs.has('radical')) return radical(base)
  const isBox = ['box', 'roundedbox', 'circle'].some(sign => signs.has(sign))
  // A side is hidden unless it is named or a box is asked for. "longdiv" shows the top and left
  // sides, and a strike alone leaves all four hidden.
  const hides = (side: string): boolean => !isBox && !signs.has(side)
  const props = new CMathBorderBoxProps({
    hidesTop: hides('top') && !signs.has('longdiv'),
    hidesBottom: hides('bottom'),
    hidesLeft: hides('left') && !signs.has('longdiv'),
    hidesRight: hides('right'),
    strikesAcross: signs.has('horizontalstrike'),
    strikesDown: signs.has('verticalstrike'),
    strikesRising: signs.has('updiagonalstrike'),
    strikesFalling: signs.has('downdiagonalstrike'),
  })
  return { kind: MathKind.BorderBox, props, slots: [base] }
}

/** Font sizes in points for the values of "mathsize". */
const sizes: ReadonlyMap<string, number> = new Map([
  ['normal', 16],
  ['small', 12],
  ['big', 20],
])
const usualSize = 16

function colorOf(name: string | undefined): CDocColor | undefined {
  const rgb = presetColorTable().get(name ?? '')
  // The table packs a colour in one number: 0xff8000 gives 255, 128 and 0.
  return rgb === undefined ? undefined : new CDocColor({ r: rgb >> 16, g: (rgb >> 8) & 255, b: rgb & 255 }).share()
}

function sizeOf(value = ''): number | undefined {
  const percent = value.endsWith('%') ? parseFloat(value) : 0
  // "150%" gives 1.5 × 16 = 24. Zero, negative and other values give undefined, which leaves the
  // inherited size.
  return sizes.get(value) ?? (percent > 0 ? (percent / 100) * usualSize : undefined)
}

/** Returns a run with the formatting of an element, or `outer` if the element has none of its own. */
function lookOf({ attributes }: MarkupNode, outer: Look): Look {
  const request = new CRunProps({
    FontSize: sizeOf(attributes.get('mathsize')),
    Color: colorOf(attributes.get('mathcolor')),
    Highlight: colorOf(attributes.get('mathbackground')),
  })
  // Returning `outer` itself avoids a new run for each of the many elements without formatting.
  if (request.isEmpty()) return outer
  const look = outer?.createAlike() ?? createMathRun()
  // The properties are copied before the merge because `outer` is still the look of the elements
  // around this one.
  look.pr = look.pr.copy().merge(request).share()
  return look
}
