import { int32, record } from '../../../common/base/records/records'

/** Windows language identifiers of ordinary, East Asian and complex-script text. */
export class CRunLanguage extends record({ Val: int32, EastAsia: int32, Bidi: int32 }) {}

/** Languages in the lower ten bits of a Windows language identifier. The other bits identify the country. */
export const PrimaryLanguage = { Chinese: 0x04, English: 0x09 } as const
type PrimaryLanguage = (typeof PrimaryLanguage)[keyof typeof PrimaryLanguage]

export function isLanguage(identifier: number, language: PrimaryLanguage): boolean {
  return (identifier & 0x3ff) === language
}
