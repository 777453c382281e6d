/** Calculates the CSS styles of the elements in pasted HTML, from style rules, attributes and parent elements. */
import { CssTextParser, parseDeclarations, type CssRule } from './css-text-parser'
import { linkAddress } from './html-links'
import type { HtmlNode } from './html-node'

type Declarations = ReadonlyMap<string, string>

const inherited: ReadonlySet<string> = new Set([
  'font-family',
  'font-size',
  'font-weight',
  'font-style',
  'font-variant',
  'color',
  'text-transform',
  'text-align',
  'white-space',
  'line-height',
  'letter-spacing',
  'direction',
  'list-style-type',
  'mso-spacerun',
])

const bold = { 'font-weight': 'bold' }
const italic = { 'font-style': 'italic' }
const underline = { 'text-decoration': 'underline' }
const struck = { 'text-decoration': 'line-through' }
const fixed = { 'font-family': 'Courier New' }

/** Default styles of elements in browsers. */
const defaults: ReadonlyMap<string, Readonly<Record<string, string>>> = new Map(
  Object.entries<Readonly<Record<string, string>>>({
    b: bold,
    strong: bold,
    i: italic,
    em: italic,
    cite: italic,
    dfn: italic,
    var: italic,
    address: italic,
    u: underline,
    ins: underline,
    s: struck,
    strike: struck,
    del: struck,
    h1: bold,
    h2: bold,
    h3: bold,
    h4: bold,
    h5: bold,
    h6: bold,
    sub: { 'vertical-align': 'sub' },
    sup: { 'vertical-align': 'super' },
    code: fixed,
    kbd: fixed,
    samp: fixed,
    tt: fixed,
    pre: { ...fixed, 'white-space': 'pre' },
    textarea: { 'white-space': 'pre' },
    center: { 'text-align': 'center' },
    th: { ...bold, 'text-align': 'center' },
    mark: { 'background-color': '#ffff00' },
  }),
)

/** Font sizes for the values 1 to 7 of the `size` attribute of `font`. */
const fontSizes = ['7.5pt', '10pt', '12pt', '13.5pt', '18pt', '24pt', '36pt']
const usualFontSize = 3

/** Converts the `size` attribute of `font`. A value with a sign, such as "+1", is relative to the usual size. */
function sizeOfFont(value: string): string | undefined {
  const size = Number(value) + (/^[+-]/.test(value) ? usualFontSize : 0)
  return fontSizes[Math.min(Math.max(size, 1), fontSizes.length) - 1]
}

const noDeclarations: Declarations = new Map()

/** Last number that `StyleCascade.lookOf` has given. HTML that is read again keeps its numbers, so they are never reused. */
let lastLook = 0

export class StyleCascade {
  private readonly rules = new Map<string, Declarations[]>()
  /** At-rules of office programs, such as "@list l0:level1". */
  readonly atRules: readonly CssRule[]
  private readonly ownStyles = new Map<string, Declarations>()
  private readonly looks = new Map<Declarations, Map<number, number>>()

  constructor(root: HtmlNode) {
    const atRules: CssRule[] = []
    for (const node of root.all()) {
      if (node.name !== 'style') continue
      for (const rule of new CssTextParser(node.innerText).parse()) {
        if (rule.selector.startsWith('@')) atRules.push(rule)
        else for (const selector of rule.selector.split(',')) this.addRule(selector.trim(), rule.declarations)
      }
    }
    this.atRules = atRules
  }

  /**
   * Adds a rule whose selector is an element name, a class or both. Other selectors are ignored, because copied text
   * has lost the elements around it.
   */
  private addRule(selector: string, declarations: Declarations): void {
    if (!/^[a-z\d]*(?:\.[\w-]+)?$/i.test(selector)) return
    const [name = '', className] = selector.split('.')
    const key = className === undefined ? name.toLowerCase() : `${name.toLowerCase()}.${className}`
    const known = this.rules.get(key)
    if (known) known.push(declarations)
    else this.rules.set(key, [declarations])
  }

  /** Returns the value of a property, which can be inherited from a parent. Returns undefined if it isn't set. */
  get(node: HtmlNode, property: string): string | undefined {
    const isInherited = inherited.has(property)
    for (let at: HtmlNode | undefined = node; at?.isElement; at = at.parent) {
      const value = this.ownOf(at).get(property)
      if (value !== undefined && value !== 'inherit') return value
      if (!isInherited) return undefined
      // Text in tables doesn't inherit the alignment from outside.
      if (at.name === 'table' && property === 'text-align') return undefined
    }
    return undefined
  }

  /** Returns the declarations of the element itself. Equal elements share them. */
  ownOf(node: HtmlNode): Declarations {
    return (node.ownStyle ??= this.findOwn(node))
  }

  /** Returns a number for the appearance of the text in an element. Texts with the same number look the same. */
  lookOf(node: HtmlNode): number {
    if (node.lookNumber >= 0) return node.lookNumber
    const outer = node.parent ? this.lookOf(node.parent) : 0
    const ownStyle = this.ownOf(node)
    let looks = this.looks.get(ownStyle)
    if (!looks) this.looks.set(ownStyle, (looks = new Map()))
    let number = looks.get(outer)
    // An element without declarations has the same appearance as its parent.
    if (number === undefined) looks.set(outer, (number = ownStyle.size === 0 ? outer : ++lastLook))
    return (node.lookNumber = number)
  }

  private findOwn(node: HtmlNode): Declarations {
    const { name, attributes } = node
    if (attributes.size === 0 && !defaults.has(name) && !this.rules.has(name)) return noDeclarations
    let key = linkAddress(node) === undefined ? name : `${name}\nlink`
    for (const attribute of styledBy) {
      const value = attributes.get(attribute)
      if (value !== undefined) key += `\n${attribute}=${value}`
    }
    let found = this.ownStyles.get(key)
    if (!found) this.ownStyles.set(key, (found = this.compute(node)))
    return found
  }

  private compute(node: HtmlNode): Declarations {
    const { name } = node
    const computed = new Map(Object.entries(defaults.get(name) ?? {}))
    const add = (declarations: Declarations): void => {
      for (const [property, value] of declarations) {
        const plain = value.replace(/\s*!important$/i, '')
        computed.set(property, plain)
        addParts(computed, property, plain)
      }
    }
    add(presentationalStyle(node))
    const classes = (node.attribute('class') ?? '').split(/\s+/).filter(Boolean)
    for (const key of [name, ...classes.flatMap(one => [`.${one}`, `${name}.${one}`])])
      this.rules.get(key)?.forEach(add)
    add(parseDeclarations(node.attribute('style') ?? ''))
    return computed
  }
}

/** HTML attributes that change the style of an element. */
const styledBy = ['class', 'style', 'align', 'valign', 'bgcolor', 'width', 'height', 'color', 'face', 'size', 'dir']

function presentationalStyle(node: HtmlNode): Declarations {
  const found = new Map<string, string>()
  const readAttribute = (
    attribute: string,
    property: string,
    read = (value: string): string | undefined => value,
  ): void => {
    const value = node.attribute(attribute)
    const cssValue = value === undefined ? undefined : read(value.trim())
    if (cssValue) found.set(property, cssValue)
  }
  const length = (value: string): string => (/^\d+(?:\.\d+)?$/.test(value) ? `${value}px` : value)
  // A link that leads out of the page doesn't inherit the colour of the text around it.
  if (linkAddress(node) !== undefined) found.set('color', 'initial')
  // The `align` attribute of a table positions the table, not its text.
  if (node.name !== 'table') readAttribute('align', 'text-align')
  readAttribute('valign', 'vertical-align')
  readAttribute('bgcolor', 'background-color')
  readAttribute('width', 'width', length)
  readAttribute('height', 'height', length)
  readAttribute('dir', 'direction')
  if (node.name === 'font') {
    readAttribute('color', 'color')
    readAttribute('face', 'font-family')
    readAttribute('size', 'font-size', sizeOfFont)
  }
  return found
}

const sides = ['top', 'right', 'bottom', 'left'] as const

/** Adds the single properties that a shorthand property sets. */
function addParts(computed: Map<string, string>, property: string, value: string): void {
  const words = value.match(/\w+\([^)]*\)|"[^"]*"|'[^']*'|[^\s"']+/g) ?? []
  if (property === 'background') {
    const color = words.find(
      word => /^(?:#|rgb|[a-z]+$)/i.test(word) && !/^(?:none|repeat|scroll|transparent)$/i.test(word),
    )
    if (color) computed.set('background-color', color)
  } else if (property === 'margin' || property === 'padding') {
    const [top = '0', right = top, bottom = top, left = right] = words
    ;[top, right, bottom, left].forEach((length, i) => computed.set(`${property}-${sides[i]}`, length))
  } else if (property === 'border') {
    for (const side of sides) addBorder(computed, side, words)
  } else if (/^border-(?:top|right|bottom|left)$/.test(property)) {
    addBorder(computed, property.slice('border-'.length), words)
  } else if (/^border-(?:style|width|color)$/.test(property)) {
    const [top = '', right = top, bottom = top, left = right] = words
    const part = property.slice('border-'.length)
    ;[top, right, bottom, left].forEach((word, i) => computed.set(`border-${sides[i]}-${part}`, word))
  } else if (property === 'font') {
    const size = words.findIndex(word => /^[\d.]+(?:px|pt|em|rem|%)/.test(word))
    if (size < 0) return
    computed.set('font-size', words[size]!.split('/')[0]!)
    computed.set('font-family', words.slice(size + 1).join(' '))
    const before = words.slice(0, size)
    if (before.some(word => /^(?:bold|[6-9]00)$/.test(word))) computed.set('font-weight', 'bold')
    if (before.includes('italic')) computed.set('font-style', 'italic')
  } else if (property === 'text-decoration-line') {
    computed.set('text-decoration', value)
  }
}

const borderStyles = /^(?:none|hidden|solid|dotted|dashed|double|groove|ridge|inset|outset)$/

function addBorder(computed: Map<string, string>, side: string, words: readonly string[]): void {
  const style = words.find(word => borderStyles.test(word)) ?? 'none'
  const width = words.find(word => /^(?:[\d.]+[a-z]*|thin|medium|thick)$/.test(word))
  const color = words.find(word => word !== style && word !== width)
  computed.set(`border-${side}-style`, style)
  if (width) computed.set(`border-${side}-width`, width)
  if (color) computed.set(`border-${side}-color`, color)
}
