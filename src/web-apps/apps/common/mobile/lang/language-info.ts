/** Names of the languages of documents, and their codes in files. */

import { lazy } from '../../../../../engine/common/base/lazy'
import { type LanguageRow, languageRows } from './language-rows'

const rows = lazy((): ReadonlyMap<number, LanguageRow> => new Map(languageRows.map(([code, ...row]) => [code, row])))

/**
 * Codes for tags that name no country, such as "en". Any other language has the code of the tag that repeats the
 * language, such as "de-DE" for "de", or no code if there is no such tag.
 */
const defaultCodes = new Map([
  ['ar', 1025],
  ['az', 1068],
  ['en', 1033],
  ['sr', 9242],
  ['zh', 4],
])

/** Codes of the regions whose formats the settings offer, in the order of the list. */
const regionalCodes = [
  1025, 1068, 1026, 1029, 1030, 3079, 1031, 2055, 1032, 3081, 14345, 2057, 1033, 3082, 2058, 1035, 1036, 4108, 1057,
  1040, 2064, 1041, 1042, 1062, 1038, 1043, 1045, 1046, 2070, 1049, 1051, 1060, 10266, 9242, 2077, 1053, 1055, 1058,
  1066, 2052, 1028,
]

export interface Region {
  /** Language code, such as 1033. */
  readonly value: number
  readonly displayValue: string
  readonly displayValueEn: string
  /** Language tag, such as "en-US". */
  readonly langName: string
}

let regions: readonly Region[] | undefined

export const LanguageInfo = {
  /** Returns the tag and the names of a language. For an unknown code, returns an empty tag and the code. */
  getLocalLanguageName(code: number): LanguageRow | readonly ['', number] {
    return rows().get(code) ?? ['', code]
  },

  getLocalLanguageDisplayName(code: number): { native: string; english: string } | null {
    const row = rows().get(code)
    if (!row) return null
    const [, native, english] = row
    return english === undefined
      ? { native, english: '' }
      : { native: displayForm(native), english: displayForm(english) }
  },

  getLocalLanguageCode(tag: string): number | null {
    const lowerCaseTag = tag.toLowerCase()
    return languageRows.find(([, each]) => each.toLowerCase() === lowerCaseTag)?.[0] ?? null
  },

  getDefaultLanguageCode(tag: string): number | null {
    const language = tag.toLowerCase()
    return defaultCodes.get(language) ?? LanguageInfo.getLocalLanguageCode(`${language}-${language.toUpperCase()}`)
  },

  getLanguages: rows,

  getRegionalData(): readonly Region[] {
    return (regions ??= regionalCodes.map(value => {
      const [langName = '', native = '', english = ''] = rows().get(value) ?? []
      return { value, displayValue: displayForm(native), displayValueEn: displayForm(english), langName }
    }))
  },
}

/** Replaces parentheses by a dash: "English (United States)" becomes "English – United States". */
function displayForm(name: string): string {
  return name.replace('(', '– ').replace(/\)([^)]*)$/, '$1')
}
