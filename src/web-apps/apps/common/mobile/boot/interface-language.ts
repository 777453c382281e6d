/** The interface language that the page address asks for, reduced to the languages that have a locale file. */
export interface InterfaceLocale {
  readonly defaultLang: string
  readonly currentLang: string
  readonly isCurrentLangRtl: boolean
}

const DEFAULT_LANGUAGE = 'en'
const RIGHT_TO_LEFT = new Set(['ar', 'he', 'ur'])

export function localeOfAddress(search: string): InterfaceLocale {
  const raw = /[?&]lang=([^&#]*)/i.exec(search)?.[1] ?? DEFAULT_LANGUAGE
  const reduced = reduceLanguage(raw.replaceAll('_', '-').toLowerCase())
  // The language names a file.
  const currentLang = /^[a-z0-9-]+$/.test(reduced) ? reduced : DEFAULT_LANGUAGE
  return { defaultLang: DEFAULT_LANGUAGE, currentLang, isCurrentLangRtl: RIGHT_TO_LEFT.has(currentLang) }
}

function reduceLanguage(language: string): string {
  if (/^zh-(tw|hk|mo|hant)/.test(language)) return 'zh-tw'
  return /^(pt-pt|sr-cyrl)/.exec(language)?.[0] ?? language.replace(/-.*/, '')
}
