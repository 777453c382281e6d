/** Which parts and properties of two documents are compared. */
export interface ComparisonOptions {
  /** Whether upper-case and lower-case letters are different. */
  readonly matchCase: boolean
  readonly comments: boolean
  readonly tables: boolean
  /** Whether the texts in drawings are compared. */
  readonly drawings: boolean
  readonly formatting: boolean
  /** Whether headers, footers and notes are ignored. */
  readonly mainTextOnly: boolean
}

export type MergeOptions = ComparisonOptions

/** Returns all options. Missing and undefined ones have their usual values. */
export function completeOptions(requestedOptions: Partial<ComparisonOptions> = {}): ComparisonOptions {
  const options = { matchCase: true, comments: true, tables: true, drawings: true, formatting: true }
  const chosen = Object.fromEntries(Object.entries(requestedOptions).filter(([, value]) => value !== undefined))
  return { ...options, mainTextOnly: false, ...chosen }
}
