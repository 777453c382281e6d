import { parseCssColour, readFontSize } from './css-values'
import type { HtmlNode } from './html-node'
import type { StyleCascade } from './style-cascade'

/** What the letters in an element look like. */
interface HtmlLetters {
  readonly font: string | undefined
  /** In points. */
  readonly size: number | undefined
  /** 0xRRGGBB. */
  readonly color: number | undefined
  readonly isBold: boolean
  readonly isItalic: boolean
  readonly isUnderlined: boolean
  readonly isStruck: boolean
}

export function lettersOf(node: HtmlNode, styles: StyleCascade): HtmlLetters {
  const weight = styles.get(node, 'font-weight')
  // Lines reach down to all that stands inside.
  let lines = ''
  for (let at: HtmlNode | undefined = node; at; at = at.parent) {
    lines += ` ${styles.ownOf(at).get('text-decoration') ?? ''}`
  }
  return {
    font: fontNameOf(styles.get(node, 'font-family')),
    size: fontSizeOf(node, styles),
    color: parseCssColour(styles.get(node, 'color')),
    isBold: weight === 'bold' || weight === 'bolder' || Number(weight) >= 600,
    isItalic: /italic|oblique/.test(styles.get(node, 'font-style') ?? ''),
    isUnderlined: lines.includes('underline'),
    isStruck: lines.includes('line-through'),
  }
}

const genericFonts = /^(?:serif|sans-serif|monospace|cursive|fantasy|system-ui|ui-.*|-apple-system|inherit|initial)$/i

function fontNameOf(value = ''): string | undefined {
  const names = value.split(',').map(part => part.trim().replace(/^["']|["']$/g, ''))
  return names.find(name => name !== '' && !genericFonts.test(name))
}

/** Relative sizes count from that of the text around. */
function fontSizeOf(node: HtmlNode | undefined, styles: StyleCascade): number | undefined {
  for (let at = node; at; at = at.parent) {
    const value = styles.ownOf(at).get('font-size')
    if (value === undefined || value === 'inherit') continue
    return readFontSize(value, /%|\dem/.test(value) ? fontSizeOf(at.parent, styles) : undefined)
  }
  return undefined
}
