import { action, makeObservable, observable, observableRef } from 'mobx'
import { longSectionNames } from './section-names'

type Texts = ReadonlyMap<string, string>

interface TranslationSource {
  readonly language: string
  /** Language that provides the texts which `language` lacks. */
  readonly fallback: string
  /** Fetches the locale file of a language: texts, nested in sections. */
  readonly fetchLocale: (language: string) => Promise<unknown>
  /** Loads the application's built-in texts, which are used if the file of `fallback` can't be loaded. */
  readonly carried?: () => Promise<unknown>
}

/**
 * Texts of the interface by dotted key, such as "Main.textOk". Screens are rendered immediately with empty texts, and
 * again when the texts are loaded.
 */
export class Translation {
  /** Whether loading has ended, successfully or not. */
  isReady = false
  private texts: Texts = new Map()

  constructor() {
    makeObservable<this, 'texts' | 'show'>(this, { isReady: observable, texts: observableRef, show: action })
  }

  async load({ language, fallback, fetchLocale, carried }: TranslationSource): Promise<void> {
    const languages = [...new Set([fallback, language])]
    const fetchFile = (each: string) => fetchLocale(each).catch(() => (each === fallback ? carried?.() : undefined))
    const files = await Promise.all(languages.map(each => fetchFile(each).catch(() => undefined)))
    this.show(new Map(files.flatMap(file => flatten(file))))
  }

  /**
   * Returns the text for a key, or the key itself if no file has the text. Returns an empty string while the texts are
   * loading. The short names of shared sections work in every application.
   */
  readonly t = (key: string): string => this.texts.get(key) ?? this.texts.get(longKey(key)) ?? (this.isReady ? key : '')

  /**
   * Returns the texts of one section by the last part of their keys. The short names of shared sections work as in `t`.
   */
  section(name: string): Readonly<Record<string, string>> {
    const textsBehind = (prefix: string) =>
      [...this.texts].flatMap(([key, text]) => (key.startsWith(prefix) ? [[key.slice(prefix.length), text]] : []))
    return Object.fromEntries([`${longKey(name)}.`, `${name}.`].flatMap(textsBehind))
  }

  private show(texts: Texts): void {
    this.texts = texts
    this.isReady = true
  }
}

function longKey(key: string): string {
  const [section = ''] = key.split('.', 1)
  return (longSectionNames.get(section) ?? section) + key.slice(section.length)
}

/** Returns the texts of nested sections by dotted key. */
function flatten(section: unknown, prefix = ''): [string, string][] {
  if (typeof section !== 'object' || section === null) return []
  return Object.entries(section).flatMap(([name, value]) =>
    typeof value === 'string' ? [[prefix + name, value]] : flatten(value, `${prefix}${name}.`),
  )
}
