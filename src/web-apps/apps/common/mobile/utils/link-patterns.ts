/**
 * Find links in free text. No part of a pattern can be read in two ways, so that a long text costs no more than its
 * length.
 */

const scheme = '(?:(?:https?|ftp)://)'
const rest = '(?::\\d{1,5})?(?:[/?#][^\\s<>"]*)?'
const label = '[\\p{L}\\p{N}_-]{1,63}'

/** A web address with the number of its host. */
export const ipStrongRe = new RegExp(
  `(?<![\\p{L}\\p{N}.])${scheme}?(?:\\d{1,3}\\.){3}\\d{1,3}(?![\\d.]*\\d)${rest}`,
  'giu',
)

/** A web address, or the name of a host that begins with "www." */
export const hostnameStrongRe = new RegExp(
  `(?<![\\p{L}\\p{N}@.])(?:${scheme}(?:${label}\\.)*${label}|www\\.(?:${label}\\.)+${label})${rest}`,
  'giu',
)

export const emailStrongRe = new RegExp(
  `(?<![\\p{L}\\p{N}._%+-])(?:mailto:)?[\\p{L}\\p{N}._%+-]{1,64}@(?:${label}\\.)+\\p{L}{2,24}`,
  'giu',
)
