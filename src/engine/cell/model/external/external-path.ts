/** Paths of other workbooks as files and charts hold them: what an address may not have in it is escaped. */

export function externalPathToText(path: string): string {
  // Half a character has no escape.
  return encodeURI(path.replace(/\p{Surrogate}/gu, '\ufffd'))
}

/** The path again. Escapes that stand for nothing stay as they are. */
export function externalPathFromText(text: string): string {
  return text.replace(/(?:%[\dA-F]{2})+/gi, escapes => {
    try {
      return decodeURIComponent(escapes)
    } catch {
      return escapes
    }
  })
}
