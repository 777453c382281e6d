import { toOrdinaryText } from '../../format/numbers/typed-numbers'

/** Matches texts, sheet names and the names of table columns, and keeps the contents of curly and full-width quotes. */
const quoted = /"[^"]*"|'[^']*'|\[[^\]]*\]|[“”„＂]([^“”„＂"]*)[“”„＂"]|[‘’‚＇]([^‘’＇']*)[‘’＇'](?=[!！])/u
const number = /(?<![\p{L}\p{M}\p{N}_.])[\p{Nd}.٫]+٪?(?![\p{L}\p{M}\p{N}_!])/u
/** Matches a blank or a sign in full width, but no letter, digit or underscore, which can belong to names. */
const wideSign = /[\u3000\uff01-\uff0f\uff1a-\uff20\uff3b-\uff3e\uff40\uff5b-\uff5e]/u
const replaced = new RegExp(`${quoted.source}|(${number.source}|${wideSign.source})`, 'gu')

/**
 * Returns a typed formula with ordinary signs. Phones type curly quotes by themselves, East Asian keyboards write signs
 * such as parentheses in full width, and others use the digits of their own script. Texts and names stay as they are.
 * The length doesn't change.
 */
export function withOrdinarySigns(formula: string): string {
  return formula.replace(replaced, (found: string, text?: string, sheet?: string, signs?: string) => {
    if (text !== undefined) return `"${text}"`
    if (signs !== undefined) return toOrdinaryText(signs)
    return sheet === undefined ? found : `'${sheet}'`
  })
}
