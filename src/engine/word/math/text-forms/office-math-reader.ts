/*
 * Turns a tree of markup into syntax nodes by recursive descent. `readOfficeMath` passes each
 * child element to `readNode`, which skips properties, reads runs as text and looks up other names
 * in a table of readers. A reader gets the element wrapped in an `OfficeElement`, which finds
 * arguments by name and reads them with `readOfficeMath` again, so nesting needs no other code.
 * Names are matched in lower case.
 */
import { LimitLocation } from '../math-kinds'
import { FractionKind, LimitKind, MathSide, SubSupKind } from '../objects/object-props'
import { MathStyle } from '../text/math-letter-styles'
import { getStyledLetter, LetterStyle } from '../text/styled-letters'
import { boxOf, phantomOf } from './box-forms'
import { elementsOf, localName, type MarkupNode } from './markup-node'
import {
  accent,
  bar,
  delimiter,
  equationArray,
  fraction,
  functionOf,
  groupCharacter,
  matrix,
  naryOperator,
  radical,
  withLimit,
  withScripts,
  type MathObjectNode,
  type MathRow,
  type MathSyntaxNode,
} from './syntax-nodes'

/** Reads equations from HTML of office programs. Unknown elements are replaced by their content. */
export function readOfficeMath(root: MarkupNode): MathRow {
  return elementsOf(root).flatMap(readNode)
}

/** An element of an equation, whose arguments and properties can be found by name. */
class OfficeElement {
  private readonly children: readonly MarkupNode[]
  private readonly props: readonly MarkupNode[]

  constructor(node: MarkupNode) {
    this.children = elementsOf(node)
    // The properties of an element are in a child named after it: `f` has `fpr`, `nary` has
    // `narypr`.
    const props = this.children.find(child => localName(child) === `${localName(node)}pr`)
    this.props = props ? elementsOf(props) : []
  }

  all(name: string): readonly MathRow[] {
    return this.children.filter(child => localName(child) === name).map(readOfficeMath)
  }

  /**
   * An argument that isn't there gives an empty row, and only the first of several with the same
   * name is used.
   */
  row(name: string): MathRow {
    return this.all(name)[0] ?? []
  }

  /**
   * Gives undefined both for a missing property and for one without a value. `isOn` has to tell
   * these apart, so it checks for the element itself.
   */
  value(name: string): string | undefined {
    return this.props.find(prop => localName(prop) === name)?.attributes.get('m:val')
  }

  /** Whether a property is on. Its element turns it on, unless the element has a value that turns it off. */
  isOn(name: string): boolean {
    const isThere = this.props.some(prop => localName(prop) === name)
    return isThere && !['0', 'off', 'false'].includes(this.value(name) ?? 'on')
  }

  /**
   * Any value except `top`, and also no value, means the bottom.
   */
  side(name: string): MathSide {
    return this.value(name) === 'top' ? MathSide.Top : MathSide.Bottom
  }
}

const fractionKinds: Readonly<Record<string, FractionKind>> = {
  skw: FractionKind.Skewed,
  lin: FractionKind.Linear,
  nobar: FractionKind.NoBar,
}

/**
 * Keys are element names in lower case. The node itself is passed too because a matrix needs its
 * row elements, which aren't arguments that can be read as one row.
 */
const readers: Readonly<Record<string, (element: OfficeElement, node: MarkupNode) => MathObjectNode>> = {
  f: element =>
    fraction(
      element.row('num'),
      element.row('den'),
      fractionKinds[element.value('type')?.toLowerCase() ?? ''] ?? FractionKind.Bar,
    ),
  ssup: element => withScripts(element.row('e'), { upper: element.row('sup') }),
  ssub: element => withScripts(element.row('e'), { lower: element.row('sub') }),
  ssubsup: element => withScripts(element.row('e'), { lower: element.row('sub'), upper: element.row('sup') }),
  spre: element =>
    withScripts(element.row('e'), { lower: element.row('sub'), upper: element.row('sup') }, SubSupKind.Pre),
  // A hidden degree is undefined, while a degree that is missing but not hidden is an empty row.
  rad: element => radical(element.row('e'), element.isOn('deghide') ? undefined : element.row('deg')),
  func: element => functionOf(element.row('fname'), element.row('e')),
  limlow: element => withLimit(element.row('e'), element.row('lim'), LimitKind.Lower),
  limupp: element => withLimit(element.row('e'), element.row('lim'), LimitKind.Upper),
  acc: element => accent(element.row('e'), element.value('chr') ?? '\u0302'),
  bar: element => bar(element.row('e'), element.side('pos')),
  groupchr(element) {
    // The two sides have opposite defaults: without properties, `base` is the top and the side
    // from `pos` is the bottom.
    const base = element.value('vertjc') === 'bot' ? MathSide.Bottom : MathSide.Top
    return groupCharacter(element.row('e'), element.value('chr') ?? '⏟', element.side('pos'), base)
  },
  eqarr: element => equationArray(element.all('e')),
  // Children other than `mr` are dropped. The extra array around the cells is needed because
  // `flatMap` removes one level, and the rows must stay apart.
  m: (_element, node) =>
    matrix(elementsOf(node).flatMap(row => (localName(row) === 'mr' ? [new OfficeElement(row).all('e')] : []))),
  d: element =>
    delimiter(
      {
        begin: element.value('begchr') ?? '(',
        end: element.value('endchr') ?? ')',
        separator: element.value('sepchr'),
      },
      ...element.all('e'),
    ),
  nary(element) {
    const [lower, upper] = [
      element.isOn('subhide') ? undefined : element.row('sub'),
      element.isOn('suphide') ? undefined : element.row('sup'),
    ]
    // Without a location the limits stay undefined, so that `naryOperator` gets no explicit
    // choice. Any value other than `undovr` puts them beside the sign.
    const location = element.value('limloc')?.toLowerCase()
    const limits =
      location === undefined ? undefined : location === 'undovr' ? LimitLocation.UnderOver : LimitLocation.Beside
    return naryOperator(element.value('chr') ?? '∫', { lower, upper }, element.row('e'), limits)
  },
  borderbox(element) {
    // The order fixes the flags: `hidetop` is 1, `strikeh` is 16 and `strikebltr` is 128. A box
    // with only the first two on gets 17.
    const names = ['hidetop', 'hidebot', 'hideleft', 'hideright', 'strikeh', 'strikev', 'striketlbr', 'strikebltr']
    return boxOf('▭', element.row('e'), sumOf(element, names))
  },
  box: element => boxOf('□', element.row('e'), sumOf(element, ['opemu', 'nobreak', 'diff', 'aln'])),
  // The lowest flag is `show`, which counts as on when it is missing, unlike the others. Doubling
  // the sum makes room for it: with only `zeroasc` present the sum is 2, and the result is 1 + 2 *
  // 2 = 5.
  phant: element =>
    phantomOf(
      element.row('e'),
      (element.value('show') === undefined || element.isOn('show') ? 1 : 0) +
        2 * sumOf(element, ['zerowid', 'zeroasc', 'zerodesc', 'transp']),
    ),
}

/** Returns a sum of flags: 1 for the first property, 2 for the second one, 4 for the third one and so on. */
function sumOf(element: OfficeElement, names: readonly string[]): number {
  return names.reduce((sum, name, i) => (element.isOn(name) ? sum + 2 ** i : sum), 0)
}

function readNode(node: MarkupNode): readonly MathSyntaxNode[] {
  const name = localName(node)
  // This must come before the fallback below, which would otherwise look for content inside the
  // properties.
  if (name.endsWith('pr')) return []
  if (name === 'r') return readRun(node)
  // The check for an own key keeps an element named like an inherited member, such as
  // `constructor`, from being taken for a reader.
  const read = Object.hasOwn(readers, name) ? readers[name] : undefined
  return read ? [read(new OfficeElement(node), node)] : readOfficeMath(node)
}

const styles: Readonly<Record<string, MathStyle>> = {
  p: MathStyle.Plain,
  b: MathStyle.Bold,
  i: MathStyle.Italic,
  bi: MathStyle.BoldItalic,
}
const alphabets: Readonly<Record<string, LetterStyle>> = {
  script: LetterStyle.Script,
  fraktur: LetterStyle.Fraktur,
  'double-struck': LetterStyle.DoubleStruck,
  'sans-serif': LetterStyle.SansSerif,
  monospace: LetterStyle.Monospace,
}

/** Reads a run. Its text can be in HTML elements for formatting. */
function readRun(node: MarkupNode): readonly MathSyntaxNode[] {
  const element = new OfficeElement(node)
  // A line break with the blanks around it becomes one space, so "a \r\n  b" gives "a b". Other
  // spaces stay as they are.
  const text = node.innerText.replace(/[ \t]*[\r\n]\s*/g, ' ')
  // Blank text with a line break is only layout of the markup. Blank text without one is kept, as
  // it can be a typed space.
  if (text.trim() === '' && /[\r\n]/.test(node.innerText)) return []
  const alphabet = alphabets[element.value('scr') ?? '']
  // `Array.from` goes by code points, so a character outside the basic plane isn't cut in half.
  // Characters without a styled form stay unchanged.
  const letters = Array.from(text, letter => {
    const styled = alphabet === undefined ? undefined : getStyledLetter(letter.codePointAt(0)!, alphabet)
    return styled === undefined ? letter : String.fromCodePoint(styled)
  })
  return [{ text: letters.join(''), letters: styles[element.value('sty') ?? ''], isOrdinary: element.isOn('nor') }]
}
