/** What a typed text leads to. */
export const AddressKind = { Invalid: 0, Web: 1, Email: 2 } as const
export type AddressKind = (typeof AddressKind)[keyof typeof AddressKind]

/** How addresses begin that are recognised while somebody types. Each test looks at every character once. */
export const addressPattern = /^(?:https?:\/\/|ftp:\/\/|www\.|mailto:)\S/i

/** An address without blanks: a web address, or somebody's at a domain with a full stop inside. */
export function addressKind(text: string): AddressKind {
  if (text === '' || /\s/.test(text)) return AddressKind.Invalid
  const isMail = /^mailto:/i.test(text)
  if (addressPattern.test(text) && !isMail) return AddressKind.Web
  const [name = '', domain = '', ...others] = text.slice(isMail ? 'mailto:'.length : 0).split('@')
  const labels = domain.split('.')
  const isDomain = labels.length > 1 && labels.every(label => /^[\p{L}\p{N}-]+$/u.test(label))
  const isName = /^[\p{L}\p{N}.!#$%&'*+/=?^_`{|}~-]+$/u.test(name)
  return isName && isDomain && others.length === 0 ? AddressKind.Email : AddressKind.Invalid
}

/** The address that a hyperlink of that text has. */
export function hyperlinkAddress(text: string, kind: AddressKind): string {
  if (kind === AddressKind.Email) return /^mailto:/i.test(text) ? text : `mailto:${text}`
  return /^www\./i.test(text) ? `http://${text}` : text
}
