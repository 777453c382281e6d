import { lazy } from '../../../common/base/lazy'
import { mathOperatorClasses } from '../text/operator-classes'

/**
 * What characters mean in the linear format. `word` is the name of a function, `object` one that stands between the characters
 * and comes back as it was, `other` an ordinary sign.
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

/** Bars have no sides: what stands before them tells whether they open or close. */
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
  ['apply', '\u2061'],
  ['cell', '&'],
  ['row', '@'],
  ['operator', '.,;:?'],
  ['other', '\\'],
]

const kindsOfSigns = lazy(
  (): ReadonlyMap<string, MathTokenKind> =>
    new Map(signs.flatMap(([kind, row]) => Array.from(row, sign => [sign, kind] as const))),
)

const isAccent = /^[\u0300-\u036f\u20d0-\u20ff]$/

/** The kind of a single character. */
export function tokenKindOf(character: string): MathTokenKind {
  const known = kindsOfSigns().get(character)
  if (known) return known
  if (/^\d$/.test(character)) return 'digit'
  if (isAccent.test(character)) return 'accent'
  if (/^\s$/.test(character)) return 'space'
  if (mathOperatorClasses().has(character.codePointAt(0) ?? 0)) return 'operator'
  return /^\p{L}$/u.test(character) ? 'letter' : 'other'
}

/** Where a sign that groups what it stands at is drawn; undefined for all others. */
export function sideOfGroupSign(sign: string): 'top' | 'bottom' | undefined {
  if (sign === '') return undefined
  if ('⏜⏞⏠⎴¯'.includes(sign)) return 'top'
  return '⏝⏟⏡⎵▁'.includes(sign) ? 'bottom' : undefined
}

/** Arrows and equals signs, which other signs are stacked with. */
export function isStackSign(character: string): boolean {
  return /^[=\u2190-\u21ff\u27f0-\u27ff\u2900-\u297f]$/.test(character)
}
