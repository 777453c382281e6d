/** What the screens show of the worksheet functions. */
import { type CommandMethods, registerCommands } from '../../common/editor/command-table'
import { formulaNotation, localWords, setFormulaTranslation } from '../formula/text/formula-language'
import { FunctionGroups, FunctionRegistry } from '../formula/function-registry'
import { SpreadsheetEditor } from './spreadsheet-editor'

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    /** Functions have other names, or arguments another separator. */
    zyl_onFormulaLanguageChanged: []
  }
}

export interface FunctionInfo {
  /** In English: the formula language's own one. */
  zyl_getName(): string
  zyl_getLocaleName(): string
}

export interface FunctionGroupInfo {
  zyl_getGroupName(): string
  zyl_getFormulasArray(): readonly FunctionInfo[]
}

/** Of a function that the document brings along. */
export interface CustomFunctionInfo {
  zyl_getArg(): readonly { zyl_getName(): string; zyl_getIsOptional(): boolean }[] | undefined
  zyl_getDescription(): string
}

const functionCommands = {
  /** Functions that the document brings along have no group here. */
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

  /** The English name of a function that is written in the user's language. */
  zyl_getFormulaName: (_editor: SpreadsheetEditor, localName: string): string | undefined =>
    FunctionRegistry.findLocal(localName)?.name,

  /** Documents keep their functions as text, so nothing is known of them. */
  zyl_getCustomFunctionInfo: (_editor: SpreadsheetEditor, _name: string): CustomFunctionInfo | undefined => undefined,

  zyl_getFunctionArgumentSeparator: (_editor: SpreadsheetEditor): string =>
    formulaNotation('screen').separators.argument,

  /** That of numbers which the user types. */
  zyl_getDecimalSeparator: (_editor: SpreadsheetEditor): string => formulaNotation('screen').separators.decimal,

  /** Names of functions in the user's language, by the English ones. */
  zyl_setFunctionNames(editor: SpreadsheetEditor, names: ReadonlyMap<string, string>): void {
    setFormulaTranslation(names.size > 0 ? { functions: names } : undefined)
    editor.raise('zyl_onFormulaLanguageChanged')
  },
}

registerCommands(SpreadsheetEditor, 'none', functionCommands)

declare module './spreadsheet-editor' {
  interface SpreadsheetEditor extends CommandMethods<typeof functionCommands> {}
}
