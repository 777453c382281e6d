/**
 * Removes everything that gives access to a user's document from texts and page parameters, so that logs and reports
 * can have them.
 */

/** Names of page parameters with secret values. */
const secretName = /token|auth|key|secret|sign|passw|pwd|session|ticket|credential|^file/i
/**
 * Matches a web address with its user name and query. The groups are the parts to keep: the scheme, and the host with
 * the path. A line number that a stack trace adds to the address is kept as well, because it is not part of the match.
 * The length of schemes is limited, because the text can be a whole file, and a search for the end of a scheme from
 * every letter would be slow.
 */
const addresses =
  /([a-z][a-z\d+.-]{0,30}:\/\/)(?:[^\s/?#@"'<>]*@)?([^\s?#"'<>()]*)(?:[?#][^\s"'<>()]*?(?=(?::\d+)*(?:[\s"'<>()]|$)))?/gi

/** Returns the text with all addresses reduced to scheme, host and path. */
export function withoutSecrets(text: string): string {
  return text.replace(addresses, '$1$2')
}

/** Returns the parameters without secrets and addresses. Addresses can contain secrets, too. */
export function shareableParameters(parameters: Iterable<readonly [string, string]>): [string, string][] {
  return Array.from(parameters, ([name, value]): [string, string] => [name, value]).filter(
    ([name, value]) => !secretName.test(name) && !/[/?]|%[23]F/i.test(value),
  )
}
