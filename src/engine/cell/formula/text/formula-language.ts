/** Words and separators of formulas, as they are written in files or in the user's language. */
import { onResetEngine } from '../../../common/base/reset-engine'
import { currentLocale } from '../../format/numbers/locales'
import { errorKinds, errorTextOfKind, type FormulaErrorKind } from '../error-value'

interface FormulaSeparators {
  readonly decimal: string
  readonly argument: string
  /** Separator between the columns of an array literal. */
  readonly arrayColumn: string
  /** Separator between the rows of an array literal. */
  readonly arrayRow: string
}

const pointSeparators: FormulaSeparators = { decimal: '.', argument: ',', arrayColumn: ',', arrayRow: ';' }
const commaSeparators: FormulaSeparators = { decimal: ',', argument: ';', arrayColumn: '\\', arrayRow: ';' }

/** Names of functions in the user's language, by their English names in upper case. */
type FunctionNameTranslations = ReadonlyMap<string, string>

/** Words of formulas in the user's language. Missing words are English. */
interface FormulaTranslation {
  readonly functions?: FunctionNameTranslations
  readonly trueWord?: string
  readonly falseWord?: string
  readonly errors?: Readonly<Partial<Record<FormulaErrorKind, string>>>
}

/** The words of a language, for reading and writing formulas. Reading ignores letter case. */
export class FormulaWords {
  private readonly truthWords: Readonly<Record<'true' | 'false', string>>
  private readonly errorTexts: ReadonlyMap<FormulaErrorKind, string>
  private readonly errorsByText: ReadonlyMap<string, FormulaErrorKind>
  private readonly functions: FunctionNameTranslations
  private readonly englishNames: ReadonlyMap<string, string>

  constructor({ functions = new Map(), trueWord = 'TRUE', falseWord = 'FALSE', errors = {} }: FormulaTranslation = {}) {
    this.truthWords = { true: trueWord, false: falseWord }
    this.errorTexts = new Map(errorKinds.map(kind => [kind, errors[kind] ?? errorTextOfKind(kind)]))
    this.errorsByText = new Map([...this.errorTexts].map(([kind, text]) => [text.toUpperCase(), kind]))
    this.functions = functions
    this.englishNames = new Map([...functions].map(([english, local]) => [local.toUpperCase(), english]))
  }

  truthWord(value: boolean): string {
    return this.truthWords[value ? 'true' : 'false']
  }

  readTruthWord(text: string): boolean | undefined {
    const word = text.toUpperCase()
    if (word === this.truthWords.true.toUpperCase()) return true
    return word === this.truthWords.false.toUpperCase() ? false : undefined
  }

  errorText(kind: FormulaErrorKind): string {
    return this.errorTexts.get(kind)!
  }

  readErrorText(text: string): FormulaErrorKind | undefined {
    return this.errorsByText.get(text.toUpperCase())
  }

  /** Returns the error whose text begins at `start`, and the end of that text. All error texts begin with "#". */
  scanErrorText(text: string, start: number): [FormulaErrorKind, number] | undefined {
    if (text[start] !== '#') return undefined
    for (const [errorText, kind] of this.errorsByText) {
      const end = start + errorText.length
      if (text.slice(start, end).toUpperCase() === errorText) return [kind, end]
    }
    return undefined
  }

  functionName(englishName: string): string {
    return this.functions.get(englishName) ?? englishName
  }

  /** Returns the English name of a function, or undefined if the language has no translation with this name. */
  readFunctionName(localName: string): string | undefined {
    return this.englishNames.get(localName.toUpperCase())
  }
}

export const englishWords = new FormulaWords()
let words = englishWords
onResetEngine(() => (words = englishWords))

/** Returns the words of the user's language. */
export function localWords(): FormulaWords {
  return words
}

/** Sets the words of the user's language. Without a translation, formulas are shown in English. */
export function setFormulaTranslation(translation: FormulaTranslation | undefined): void {
  words = translation ? new FormulaWords(translation) : englishWords
}

/**
 * Form of a formula's text.
 * - `stored` is English with A1 references.
 * - `file` is the same, except that newer functions have different names.
 * - `screen` has the user's words and separators, and R1C1 references if they are switched on.
 */
export type FormulaForm = 'stored' | 'file' | 'screen'

/** Everything that is different in the forms of a formula's text. */
export interface FormulaNotation {
  readonly form: FormulaForm
  readonly words: FormulaWords
  readonly separators: FormulaSeparators
  readonly isR1C1: boolean
}

const storedNotation: FormulaNotation = {
  form: 'stored',
  words: englishWords,
  separators: pointSeparators,
  isR1C1: false,
}
const fileNotation: FormulaNotation = { ...storedNotation, form: 'file' }

/** Whether the user reads and writes references in R1C1 style. */
export const referenceStyle = { isR1C1: false }
onResetEngine(() => (referenceStyle.isR1C1 = false))

export function formulaNotation(form: FormulaForm): FormulaNotation {
  if (form === 'stored') return storedNotation
  if (form === 'file') return fileNotation
  const separators = currentLocale().decimalSeparator === ',' ? commaSeparators : pointSeparators
  return { form, words, separators, isR1C1: referenceStyle.isR1C1 }
}
