import { parseCssColour, readFontSize } from './css-values'
import type { HtmlNode } from './html-node'
import type { StyleCascade } from './style-cascade'

/** Character formatting of the text in an HTML element. */
interface HtmlLetters {
  readonly font: string | undefined
  /** Font size in points. */
  readonly size: number | undefined
  /** Text colour as 0xRRGGBB. */
  readonly color: number | undefined
  readonly isBold: boolean
  readonly isItalic: boolean
  readonly isUnderlined: boolean
  readonly isStruck: boolean
  /** Whether the text is raised or lowered. */
  readonly script: 'super' | 'sub' | undefined
}

export function lettersOf(node: HtmlNode, styles: StyleCascade): HtmlLetters {
  const weight = styles.get(node, 'font-weight')
  // Underlines and strikethroughs of an element apply to everything inside it.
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
    script: scriptOf(node, styles),
  }
}

function scriptOf(node: HtmlNode, styles: StyleCascade): HtmlLetters['script'] {
  // In a table cell, the same property is the place of its whole content.
  for (let at: HtmlNode | undefined = node; at && at.name !== 'td' && at.name !== 'th'; at = at.parent) {
    const script = styles.ownOf(at).get('vertical-align')
    if (script === 'super' || script === 'sub') return script
  }
  return undefined
}

const genericFonts = /^(?:serif|sans-serif|monospace|cursive|fantasy|system-ui|ui-.*|-apple-system|inherit|initial)$/i

function fontNameOf(value = ''): string | undefined {
  const names = value.split(',').map(part => part.trim().replace(/^["']|["']$/g, ''))
  return names.find(name => name !== '' && !genericFonts.test(name))
}

/**
 * Returns the font size in points, or undefined if none is set. Relative sizes refer to the font size of the parent
 * element.
 */
function fontSizeOf(node: HtmlNode | undefined, styles: StyleCascade): number | undefined {
  for (let at = node; at; at = at.parent) {
    const value = styles.ownOf(at).get('font-size')
    if (value === undefined || value === 'inherit') continue
    return readFontSize(value, /%|\dem/.test(value) ? fontSizeOf(at.parent, styles) : undefined)
  }
  return undefined
}
