/**
 * Patterns that find links in text. No part of a pattern can match in two ways, so that the time for a long text only
 * grows with its length.
 */

const scheme = '(?:(?:https?|ftp)://)'
const rest = '(?::\\d{1,5})?(?:[/?#][^\\s<>"]*)?'
const label = '[\\p{L}\\p{N}_-]{1,63}'

/** Web address whose host is an IP address, such as "10.0.0.1:80/a". */
export const ipStrongRe = new RegExp(
  `(?<![\\p{L}\\p{N}.])${scheme}?(?:\\d{1,3}\\.){3}\\d{1,3}(?![\\d.]*\\d)${rest}`,
  'giu',
)

/** Web address with a scheme, or a host name that begins with "www.". */
export const hostnameStrongRe = new RegExp(
  `(?<![\\p{L}\\p{N}@.])(?:${scheme}(?:${label}\\.)*${label}|www\\.(?:${label}\\.)+${label})${rest}`,
  'giu',
)

export const emailStrongRe = new RegExp(
  `(?<![\\p{L}\\p{N}._%+-])(?:mailto:)?[\\p{L}\\p{N}._%+-]{1,64}@(?:${label}\\.)+\\p{L}{2,24}`,
  'giu',
)
