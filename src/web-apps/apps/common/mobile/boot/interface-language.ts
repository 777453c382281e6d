/**
 * Language of the user interface, as selected by the page address. It is reduced to a language with its own file of
 * texts.
 */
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
  // The language becomes part of a file name, so other characters aren't allowed.
  const currentLang = /^[a-z0-9-]+$/.test(reduced) ? reduced : DEFAULT_LANGUAGE
  return { defaultLang: DEFAULT_LANGUAGE, currentLang, isCurrentLangRtl: RIGHT_TO_LEFT.has(currentLang) }
}

function reduceLanguage(language: string): string {
  if (/^zh-(tw|hk|mo|hant)/.test(language)) return 'zh-tw'
  return /^(pt-pt|sr-cyrl)/.exec(language)?.[0] ?? language.replace(/-.*/, '')
}
