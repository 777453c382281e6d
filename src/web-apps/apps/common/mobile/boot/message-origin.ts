/**
 * True when a message that says it comes from `origin` may come from a page at `expected`. Pages opened from disk are
 * addressed as "file://" but send as "null"; so the caller checks the sending window too.
 */
export function isExpectedOrigin(origin: string, expected: string): boolean {
  return origin === expected || (origin === 'null' && expected === 'file://')
}
