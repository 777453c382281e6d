/** Reads the operands of a formula from its text. */
import type { CellRectangle } from '../../model/cell-rectangle'
import type { Worksheet } from '../../model/worksheet'
import { errorValue } from '../error-value'
import type { FunctionDeclaration } from '../formula-function'
import { formulaSeams } from '../formula-seams'
import { findSheet } from '../formula-sheets'
import { FunctionRegistry, UnknownFunction } from '../function-registry'
import { NameOperand, UnboundReference } from '../named-references'
import { type FunctionOperand, OperandType, type StackEntry } from '../operand-types'
import { referenceTo } from '../reference-operands'
import { boolOperand, NumberOperand, StringOperand } from '../value-operands'
import { scanArrayLiteral } from './array-literal'
import type { FormulaNotation } from './formula-language'
import { scanNumber, scanText } from './literals'
import { isNameCode, scanCells, scanSheetPrefix } from './reference-parser'
import { scanTableSelection, StructuredReference, wholeTable } from './structured-reference'

/** The place of a formula in a workbook. */
export interface FormulaSite {
  readonly sheet: Worksheet
  /** The formula's cell. Relative references in R1C1 style are counted from it, and it can be inside a table. */
  readonly cell: CellRectangle
}

const namePattern = /[\p{L}_\\][\p{L}\p{N}\p{M}_.\\?]*/uy
const parenthesisPattern = /\s*\(/y
const noColumns: ReadonlySet<string> = new Set()

export class Tokenizer {
  readonly text: string
  position = 0
  private readonly site: FormulaSite
  private readonly notation: FormulaNotation
  private readonly hasSheets: boolean

  constructor(text: string, site: FormulaSite, notation: FormulaNotation) {
    this.text = text
    this.site = site
    this.notation = notation
    this.hasSheets = text.includes('!')
  }

  /** Skips blanks and returns whether any other text is left. */
  skipBlanks(): boolean {
    const { text } = this
    for (; this.position < text.length; this.position++) {
      const code = text.charCodeAt(this.position)
      const isBlank = code === 0x20 || (code >= 0x09 && code <= 0x0d) || code === 0xa0
      if (!isBlank) return true
    }
    return false
  }

  /**
   * Reads the operand at the current position, or returns undefined if there is none. For a function call, it reads the
   * name and "(" and returns the function.
   */
  readOperand(): Exclude<StackEntry, number> | undefined {
    const { text, position, notation } = this
    const code = text.charCodeAt(position)
    const isDigit = code >= 0x30 && code <= 0x39
    if (isDigit || text[position] === notation.separators.decimal) {
      const number = scanNumber(text, position, notation.separators.decimal)
      const isRows = isDigit && number !== undefined && text[number[1]] === ':'
      const rows = isRows ? this.readCells() : undefined
      return rows ?? (number && this.accept(new NumberOperand(number[0]), number[1]))
    }
    if (code === 0x22 /* " */) {
      const found = scanText(text, position)
      return found && this.accept(new StringOperand(found[0]), found[1])
    }
    if (code === 0x23 /* # */) return this.readError()
    if (code === 0x7b /* { */) {
      const found = scanArrayLiteral(text, position, notation)
      return found && this.accept(...found)
    }
    return (this.hasSheets ? this.readSheetReference() : undefined) ?? this.readCells() ?? this.readWord()
  }

  private accept<Entry>(entry: Entry, end: number): Entry {
    this.position = end
    return entry
  }

  private readError(): (StackEntry & object) | undefined {
    const found = this.notation.words.scanErrorText(this.text, this.position)
    if (!found) return undefined
    const [kind, end] = found
    // "#REF!A1" refers to a deleted sheet.
    const cells = kind === 'ref' ? this.scanCells(end) : undefined
    return this.accept(errorValue(kind), cells?.[1] ?? end)
  }

  private scanCells(start: number) {
    return scanCells(this.text, start, { isR1C1: this.notation.isR1C1, base: this.site.cell })
  }

  private readCells(): (StackEntry & object) | undefined {
    const found = this.scanCells(this.position)
    return found && this.accept(referenceTo(found[0], this.site.sheet), found[1])
  }

  private readSheetReference(): (StackEntry & object) | undefined {
    const { text, site } = this
    const found = scanSheetPrefix(text, this.position)
    if (!found) return undefined
    const [prefix, start] = found
    const error = this.notation.words.scanErrorText(text, start)
    if (error) return this.accept(errorValue(error[0]), error[1])
    const cells = this.scanCells(start)
    const name = cells ? undefined : scanName(text, start)
    const [target, end] = cells ?? (name === undefined ? [] : [name, start + name.length])
    if (target === undefined || end === undefined) return undefined

    const isHere = prefix.book === undefined
    // "[0]!" means this workbook.
    if (isHere && prefix.first === '') {
      const operand = typeof target === 'string' ? new NameOperand(target, site.sheet) : referenceTo(target, site.sheet)
      return this.accept(operand, end)
    }
    const sheet = isHere ? findSheet(prefix.first, site.sheet) : undefined
    const lastSheet = isHere ? findSheet(prefix.last, site.sheet) : undefined
    if (!sheet || !lastSheet) return this.accept(new UnboundReference(prefix, target, site.sheet), end)
    if (typeof target === 'string') return this.accept(new NameOperand(target, sheet, true), end)
    return this.accept(referenceTo(target, sheet, { isNamed: true, lastSheet }), end)
  }

  /** Reads a function, a table, a truth value or a defined name. */
  private readWord(): Exclude<StackEntry, number> | undefined {
    const { text, position, notation, site } = this
    const name = scanName(text, position) ?? ''
    const end = position + name.length
    if (text[end] === '[') return this.readTableReference(name, end)
    if (name === '') return undefined
    const declaration = this.readCall(name, end)
    if (declaration) return { type: OperandType.Function, declaration } satisfies FunctionOperand
    const truth = notation.words.readTruthWord(name)
    if (truth !== undefined) return this.accept(boolOperand(truth), end)
    return this.accept(wholeTable(name, site.sheet) ?? new NameOperand(name, site.sheet), end)
  }

  /**
   * Reads the name and "(" of a function call. Blanks are allowed before "(" only if the function is known: after any
   * other name they mean an intersection.
   */
  private readCall(name: string, end: number): FunctionDeclaration | undefined {
    const { text, notation } = this
    parenthesisPattern.lastIndex = end
    if (!parenthesisPattern.test(text)) return undefined
    const start = parenthesisPattern.lastIndex
    const known =
      notation.form === 'screen' ? FunctionRegistry.findLocal(name, notation.words) : FunctionRegistry.find(name)
    if (!known && text[end] !== '(') return undefined
    return this.accept(known ?? new UnknownFunction(name), start)
  }

  private readTableReference(name: string, start: number): StructuredReference | undefined {
    const found = scanTableSelection(this.text, start)
    if (!found) return undefined
    const { sheet, cell } = this.site
    const table = name === '' ? formulaSeams.findTableAt(sheet, cell) : formulaSeams.findTable(name, sheet)
    // In a formula inside the table, the table name may be missing.
    const reference = new StructuredReference(name || (table?.name ?? ''), found[0], sheet)
    return this.accept((table && reference.withoutColumns(table, noColumns)) ?? reference, found[1])
  }
}

function scanName(text: string, start: number): string | undefined {
  // Skips the pattern search if the first character can't begin a name.
  if (!isNameCode(text.charCodeAt(start))) return undefined
  namePattern.lastIndex = start
  return namePattern.exec(text)?.[0]
}
