import { onResetEngine } from './reset-engine'

let texts: ReadonlyMap<string, string> = new Map()

/**
 * Returns the engine's text for `key` in the language of the interface. The key is the English text and is returned if
 * there is no translation.
 */
export function translate(key: string): string {
  return texts.get(key) ?? key
}

/** Sets the texts of the interface's language. The application calls this before it creates the command object. */
export function setTranslations(translations: ReadonlyMap<string, string>): void {
  texts = translations
}

onResetEngine(() => setTranslations(new Map()))
