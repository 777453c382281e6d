/** Commands that describe the functions for formulas. */
import { type CommandMethods, registerCommands } from '../../../common/editor/command-table'
import { formulaNotation, localWords, setFormulaTranslation } from '../../formula/text/formula-language'
import { FunctionGroups, FunctionRegistry } from '../../formula/function-registry'
import { SpreadsheetEditor } from '../spreadsheet-editor'

declare module '../../../common/editor/event-registry' {
  interface EngineEvents {
    /** Called when the names of functions or the separator of their arguments have changed. */
    zyl_onFormulaLanguageChanged: []
  }
}

export interface FunctionInfo {
  /** Returns the English name, which the formula language itself uses. */
  zyl_getName(): string
  /** Returns the name in the user's language. */
  zyl_getLocaleName(): string
}

export interface FunctionGroupInfo {
  zyl_getGroupName(): string
  zyl_getFormulasArray(): readonly FunctionInfo[]
}

/** Description of a function that is stored in the document. */
export interface CustomFunctionInfo {
  zyl_getArg(): readonly { zyl_getName(): string; zyl_getIsOptional(): boolean }[] | undefined
  zyl_getDescription(): string
}

const functionCommands = {
  /** Returns the functions in groups. Functions that are stored in the document are not included. */
  zyl_getFormulasInfo(_editor: SpreadsheetEditor): readonly FunctionGroupInfo[] {
    return [...FunctionGroups].map(([name, functions]) => ({
      zyl_getGroupName: () => name,
      zyl_getFormulasArray: () =>
        functions.map(declaration => ({
          zyl_getName: () => declaration.name,
          zyl_getLocaleName: () => localWords().functionName(declaration.name),
        })),
    }))
  },

  zyl_getFormulaLocaleName: (_editor: SpreadsheetEditor, name: string): string => localWords().functionName(name),

  /**
   * Returns the English name of a function whose name is given in the user's language. Returns undefined for unknown
   * functions.
   */
  zyl_getFormulaName: (_editor: SpreadsheetEditor, localName: string): string | undefined =>
    FunctionRegistry.findLocal(localName)?.name,

  /** Always returns undefined, because documents contain their functions only as text. */
  zyl_getCustomFunctionInfo: (_editor: SpreadsheetEditor, _name: string): CustomFunctionInfo | undefined => undefined,

  zyl_getFunctionArgumentSeparator: (_editor: SpreadsheetEditor): string =>
    formulaNotation('screen').separators.argument,

  /** Returns the decimal separator of numbers that the user types. */
  zyl_getDecimalSeparator: (_editor: SpreadsheetEditor): string => formulaNotation('screen').separators.decimal,

  /** Sets the names of functions in the user's language. The keys are their English names. */
  zyl_setFunctionNames(editor: SpreadsheetEditor, names: ReadonlyMap<string, string>): void {
    setFormulaTranslation(names.size > 0 ? { functions: names } : undefined)
    editor.raise('zyl_onFormulaLanguageChanged')
  },
}

registerCommands(SpreadsheetEditor, 'none', functionCommands)

declare module '../spreadsheet-editor' {
  interface SpreadsheetEditor extends CommandMethods<typeof functionCommands> {}
}
