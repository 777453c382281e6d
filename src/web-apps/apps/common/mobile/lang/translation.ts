import { action, makeObservable, observable, observableRef } from 'mobx'
import { longSectionNames } from './section-names'

type Texts = ReadonlyMap<string, string>

interface TranslationSource {
  readonly language: string
  /** Gives the texts that the language lacks. */
  readonly fallback: string
  /** Fetches the locale file of a language: texts, nested in sections. */
  readonly fetchLocale: (language: string) => Promise<unknown>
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

  async load({ language, fallback, fetchLocale }: TranslationSource): Promise<void> {
    const languages = [...new Set([fallback, language])]
    const files = await Promise.all(languages.map(each => fetchLocale(each).catch(() => undefined)))
    this.show(new Map(files.flatMap(file => flatten(file))))
  }

  /** The key itself for a text that no file has. Sections that all applications have go by their short names in each. */
  readonly t = (key: string): string => this.texts.get(key) ?? this.texts.get(longKey(key)) ?? (this.isReady ? key : '')

  /** The texts of one section by their last name. */
  section(name: string): Readonly<Record<string, string>> {
    const prefix = `${name}.`
    const entries = [...this.texts].filter(([key]) => key.startsWith(prefix))
    return Object.fromEntries(entries.map(([key, text]) => [key.slice(prefix.length), text]))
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
