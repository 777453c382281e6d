/** What counts as a difference of two documents. */
export interface ComparisonOptions {
  /** "House" is another word than "house". */
  readonly matchCase: boolean
  readonly comments: boolean
  readonly tables: boolean
  /** The texts in drawings. */
  readonly drawings: boolean
  readonly formatting: boolean
  /** Headers, footers and notes stay as they are. */
  readonly mainTextOnly: boolean
}

export type MergeOptions = ComparisonOptions

export function completeOptions(given: Partial<ComparisonOptions> = {}): ComparisonOptions {
  const options = { matchCase: true, comments: true, tables: true, drawings: true, formatting: true }
  return { ...options, mainTextOnly: false, ...given }
}
