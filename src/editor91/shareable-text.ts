/** What logs and reports may hold of texts and page parameters: nothing that opens somebody's document. */

/** Names of page parameters whose values are nobody's business. */
const secretName = /token|auth|key|secret|sign|passw|pwd|session|ticket|credential|^file/i
/**
 * Who calls, where an address leads, and the rest up to the line number that a stack adds. Schemes are short: the text may be a
 * whole file, in which nobody may look for the end of one from every letter on.
 */
const addresses =
  /([a-z][a-z\d+.-]{0,30}:\/\/)(?:[^\s/?#@"'<>]*@)?([^\s?#"'<>()]*)(?:[?#][^\s"'<>()]*?(?=(?::\d+)*(?:[\s"'<>()]|$)))?/gi

/** The text with addresses that say where they lead, and nothing more. */
export function withoutSecrets(text: string): string {
  return text.replace(addresses, '$1$2')
}

/** The parameters without secrets and addresses, which may hold some. */
export function shareableParameters(parameters: Iterable<readonly [string, string]>): [string, string][] {
  return Array.from(parameters, ([name, value]): [string, string] => [name, value]).filter(
    ([name, value]) => !secretName.test(name) && !/[/?]|%[23]F/i.test(value),
  )
}
