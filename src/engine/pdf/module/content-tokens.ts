/** All else are operands. */
export const isOperator = /^(?!(?:true|false|null)$)[A-Za-z'"]/
/**
 * The order of the alternatives matters: `<<` has to be tried before `<...>`, or the start of a
 * dictionary would be taken for a hexadecimal string.
 */
const token = /%[^\r\n]*|\(|<<|>>|<[^>]*>|[[\]{})]|\/?[^\s\0()<>[\]{}/%]+|\//g
const endOfPicture = /[\s\0]EI(?=[\s\0]|$)/g

export interface Token {
  readonly text: string
  readonly start: number
  readonly end: number
}

/** What stands in the content of a page or a form, without comments and the bytes of pictures. */
export function* tokensOf(content: string): Generator<Token> {
  let at = 0
  for (;;) {
    // The expression is shared, so its position is set before each search.
    token.lastIndex = at
    const match = token.exec(content)
    if (!match) return
    const start = match.index
    at = match[0] === '(' ? endOfString(content, start) : start + match[0].length
    if (match[0].startsWith('%')) continue
    yield { text: content.slice(start, at), start, end: at }
    // Raw bytes follow `ID`. They are skipped up to and including `EI`, or to the end if there is
    // none.
    if (match[0] !== 'ID') continue
    endOfPicture.lastIndex = at
    at = endOfPicture.exec(content) ? endOfPicture.lastIndex : content.length
  }
}

/**
 * Strings can contain pairs of brackets and escaped ones: `(a(b)\))` ends at its last bracket.
 */
function endOfString(content: string, start: number): number {
  let depth = 0
  for (let at = start; at < content.length; at++) {
    const letter = content[at]
    if (letter === '\\') at++
    else if (letter === '(') depth++
    else if (letter === ')' && --depth === 0) return at + 1
  }
  return content.length
}
