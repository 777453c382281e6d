/** The words and separators that formulas are written with: those of files, or those of the user. */
import { onResetEngine } from '../../common/base/reset-engine'
import { currentLocale } from '../format/locales'
import { errorKinds, errorTextOfKind, type FormulaErrorKind } from './error-value'

export interface FormulaSeparators {
  readonly decimal: string
  readonly argument: string
  /** Between the columns and between the rows of an array literal. */
  readonly arrayColumn: string
  readonly arrayRow: string
}

const pointSeparators: FormulaSeparators = { decimal: '.', argument: ',', arrayColumn: ',', arrayRow: ';' }
const commaSeparators: FormulaSeparators = { decimal: ',', argument: ';', arrayColumn: '\\', arrayRow: ';' }

/** Names of functions in the user's language, by their names in the formula language, in capitals. */
export type FunctionNameTranslations = ReadonlyMap<string, string>

/** What the interface says in the user's language; what is missing is English. */
export interface FormulaTranslation {
  readonly functions?: FunctionNameTranslations
  readonly trueWord?: string
  readonly falseWord?: string
  readonly errors?: Readonly<Partial<Record<FormulaErrorKind, string>>>
}

/** The words of a language, both ways. What is looked up may be in any case. */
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

  functionName(englishName: string): string {
    return this.functions.get(englishName) ?? englishName
  }

  /** The name in the formula language; undefined for a name that the language does not translate. */
  readFunctionName(localName: string): string | undefined {
    return this.englishNames.get(localName.toUpperCase())
  }
}

export const englishWords = new FormulaWords()
let words = englishWords
onResetEngine(() => (words = englishWords))

/** The words of the user's language. */
export function localWords(): FormulaWords {
  return words
}

/** Without a translation formulas are shown in English. */
export function setFormulaTranslation(translation: FormulaTranslation | undefined): void {
  words = translation ? new FormulaWords(translation) : englishWords
}

/** Those of the user's locale, or those that files have. */
export function formulaSeparators(isLocal: boolean): FormulaSeparators {
  return isLocal && currentLocale().decimalSeparator === ',' ? commaSeparators : pointSeparators
}
