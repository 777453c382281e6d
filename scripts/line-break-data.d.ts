/**
 * Types for modules of the package `linebreak` and of the package `unicode-trie`, which come without types. Only what
 * `build-line-break-table.ts` uses is declared.
 */
declare module 'linebreak/src/classes-trie-data.js' {
  const packed: Uint8Array
  export default packed
}
declare module 'linebreak/src/classes.js' {
  /** Number of line break classes. The module also exports the number of each class under the name of the class. */
  export const CLASS_COUNT: number
}
declare module 'linebreak/src/trie-properties.js' {
  export const CLASS_MASK: number
  export const INITIAL_PUNCTUATION: number
  export const FINAL_PUNCTUATION: number
  export const EAST_ASIAN: number
  export const UNASSIGNED_EXTENDED_PICTOGRAPHIC: number
}
declare module 'linebreak/src/unicode-version.js' {
  export const UNICODE_VERSION: string
}
declare module 'unicode-trie' {
  export class UnicodeTrie {
    constructor(packed: Uint8Array)
    get(codePoint: number): number
  }
}
