/**
 * Escapes the characters that an address can't contain: "a b.xlsx" becomes "a%20b.xlsx". Files and charts store paths
 * of other workbooks in this form.
 */

export function externalPathToText(path: string): string {
  // An unpaired surrogate can't be escaped.
  return encodeURI(path.replace(/\p{Surrogate}/gu, '\ufffd'))
}

/** Reverses `externalPathToText`. Invalid escapes stay as they are. */
export function externalPathFromText(text: string): string {
  return text.replace(/(?:%[\dA-F]{2})+/gi, escapes => {
    try {
      return decodeURIComponent(escapes)
    } catch {
      return escapes
    }
  })
}
