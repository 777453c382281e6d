import { lazy } from '../../../common/base/lazy'
import { applySign, mathLineBreak } from '../text/math-elements'
import { mathOperatorClasses } from '../text/operator-classes'

/**
 * Meaning of a character in the linear format. `word` is the name of a function, `object` is an object between the
 * characters, and `other` is a character without a special meaning.
 */
export type MathTokenKind =
  | 'letter'
  | 'digit'
  | 'space'
  | 'operator'
  | 'fraction'
  | 'nary'
  | 'open'
  | 'close'
  | 'bar'
  | 'separator'
  | 'accent'
  | 'prime'
  | 'group'
  | 'root'
  | 'box'
  | 'array'
  | 'script'
  | 'limit'
  | 'body'
  | 'apply'
  | 'cell'
  | 'row'
  | 'word'
  | 'object'
  | 'other'

/** Characters with a special meaning. A bar opens or closes, depending on the character before it. */
const signs: readonly (readonly [MathTokenKind, string])[] = [
  ['fraction', '/⁄∕¦⒞⊘'],
  ['nary', '∑∏∐∫∬∭⨌∮∯∰∱∲∳⋂⋃⋁⋀⨀⨁⨂⨃⨄⨅⨆'],
  ['open', '([{\u2329⟨⟪⟦⌈⌊⎰〖├'],
  ['close', ')]}\u232a⟩⟫⟧⌉⌋⎱〗┤'],
  ['bar', '|‖'],
  ['separator', '│∣ⓜ'],
  ['prime', "'′″‴⁗"],
  ['group', '⏜⏝⏞⏟⏠⏡⎴⎵¯▁'],
  ['root', '√∛∜⒭'],
  ['box', '▭□⟡⇳⬌⬆⬇⬄⬍'],
  ['array', '■█⒨⒩Ⓒ'],
  ['script', '_^'],
  ['limit', '┬┴'],
  ['body', '▒'],
  ['apply', applySign],
  ['cell', '&'],
  ['row', '@'],
  // A line break ends operands, as operators do.
  ['operator', `.,;:?·•${mathLineBreak}`],
  ['other', '\\'],
]

const kindsOfSigns = lazy(
  (): ReadonlyMap<string, MathTokenKind> =>
    new Map(signs.flatMap(([kind, row]) => Array.from(row, sign => [sign, kind] as const))),
)

const isAccent = /^[\u0300-\u036f\u20d0-\u20ff]$/

/** Returns the kind of a single character. */
export function tokenKindOf(character: string): MathTokenKind {
  const known = kindsOfSigns().get(character)
  if (known) return known
  if (/^\d$/.test(character)) return 'digit'
  if (isAccent.test(character)) return 'accent'
  if (/^\s$/.test(character)) return 'space'
  if (mathOperatorClasses().has(character.codePointAt(0) ?? 0)) return 'operator'
  return /^\p{L}$/u.test(character) ? 'letter' : 'other'
}

/** Whether a character is a bracket by itself, or a vertical bar. */
export function isBracket(character: string): boolean {
  return ['open', 'close', 'bar'].includes(tokenKindOf(character))
}

/** Name after an operator such as ∑ whose limits are beside it, and not above and below. */
export const limitsBeside = '\\nolimits'

/** Returns the side on which a brace or similar character is drawn, or undefined for other characters. */
export function sideOfGroupSign(sign: string): 'top' | 'bottom' | undefined {
  if (sign === '') return undefined
  if ('⏜⏞⏠⎴¯'.includes(sign)) return 'top'
  return '⏝⏟⏡⎵▁'.includes(sign) ? 'bottom' : undefined
}

/** Whether a character is an arrow or an equals sign, above or below which text can be placed. */
export function isStackSign(character: string): boolean {
  return /^[=\u2190-\u21ff\u27f0-\u27ff\u2900-\u297f]$/.test(character)
}
