import { action, makeObservable, observable, observableRef } from 'mobx'
import { longSectionNames } from './section-names'

type Texts = ReadonlyMap<string, string>

interface TranslationSource {
  readonly language: string
  /** Gives the texts that the language lacks. */
  readonly fallback: string
  /** Fetches the locale file of a language: texts, nested in sections. */
  readonly fetchLocale: (language: string) => Promise<unknown>
  /** The application's own texts, for when the file of `fallback` cannot be had. */
  readonly carried?: () => Promise<unknown>
}

/**
 * The texts of the interface, by dotted key. Screens are drawn at once, with empty texts, and drawn again when the
 * texts are there.
 */
export class Translation {
  /** True once the texts are there, or cannot be had. */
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

  /** The key itself for a text that no file has. Sections that all applications have go by their short names in each. */
  readonly t = (key: string): string => this.texts.get(key) ?? this.texts.get(longKey(key)) ?? (this.isReady ? key : '')

  /** The texts of one section by their last name; it finds what `t` finds. */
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

/** Sections of sections as dotted keys. */
function flatten(section: unknown, prefix = ''): [string, string][] {
  if (typeof section !== 'object' || section === null) return []
  return Object.entries(section).flatMap(([name, value]) =>
    typeof value === 'string' ? [[prefix + name, value]] : flatten(value, `${prefix}${name}.`),
  )
}
