import { onResetEngine } from './reset-engine'

let texts: ReadonlyMap<string, string> = new Map()

/** The engine's text in the interface's language; the key itself, which is its English text, when there is none. */
export function translate(key: string): string {
  return texts.get(key) ?? key
}

/** The application hands over the texts of its language before it creates the command object. */
export function setTranslations(given: ReadonlyMap<string, string>): void {
  texts = given
}

onResetEngine(() => setTranslations(new Map()))
