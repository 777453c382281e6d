import { makeAutoObservable } from 'mobx'
import type {
  CustomFunctionInfo,
  FunctionGroupInfo,
} from '../../../../../engine/cell/editor/commands/function-commands'

/** Worksheet function, for display on the screens. */
export interface FunctionRecord {
  /** English name, by which the function is inserted. */
  readonly type: string
  readonly group: string
  /** Name in the user's language. */
  readonly caption: string
  /** Names of the arguments, in parentheses. */
  readonly args: string
  readonly descr: string
}

/** Argument names (`a`) and explanations (`d`) of functions, by their English names. */
export type FunctionDescriptions = Readonly<Record<string, { readonly a: string; readonly d: string }>>

/**
 * Editor commands for describing functions. The editor itself has the texts of functions that are stored in the
 * workbook.
 */
interface CustomFunctions {
  zyl_getCustomFunctionInfo(name: string): CustomFunctionInfo | undefined
  zyl_getFunctionArgumentSeparator(): string
}

class FunctionsStore {
  functions: Readonly<Record<string, FunctionRecord>> = {}

  constructor() {
    makeAutoObservable(this, undefined, { deep: false })
  }

  /** Replaces all functions. A function that is in two groups keeps the later one. */
  initFunctions(
    groups: readonly FunctionGroupInfo[],
    descriptions: FunctionDescriptions | undefined,
    separator: string,
    editor: CustomFunctions,
  ): void {
    this.functions = getFunctions(groups, descriptions, separator, editor)
  }
}

export const storeFunctions = new FunctionsStore()

function getFunctions(
  groups: readonly FunctionGroupInfo[],
  descriptions: FunctionDescriptions | undefined,
  separator: string,
  editor: CustomFunctions,
): Record<string, FunctionRecord> {
  const records = new Map<string, FunctionRecord>()
  for (const each of groups) {
    const group = each.zyl_getGroupName()
    for (const info of each.zyl_getFormulasArray()) {
      const type = info.zyl_getName()
      const texts = customTexts(editor, type) ?? describedTexts(descriptions, type, separator)
      records.set(type, { type, group, caption: info.zyl_getLocaleName(), ...texts })
    }
  }
  return Object.fromEntries(records)
}

type FunctionTexts = Pick<FunctionRecord, 'args' | 'descr'>

function customTexts(editor: CustomFunctions, name: string): FunctionTexts | undefined {
  const info = editor.zyl_getCustomFunctionInfo(name)
  if (!info) return undefined
  const names = (info.zyl_getArg() ?? []).map(argument =>
    argument.zyl_getIsOptional() ? `[${argument.zyl_getName()}]` : argument.zyl_getName(),
  )
  return { args: `(${names.join(`${editor.zyl_getFunctionArgumentSeparator()} `)})`, descr: info.zyl_getDescription() }
}

function describedTexts(
  descriptions: FunctionDescriptions | undefined,
  name: string,
  separator: string,
): FunctionTexts {
  const { a = '', d = '' } = (descriptions && Object.hasOwn(descriptions, name) && descriptions[name]) || {}
  return { args: a.replace(/[,;]/g, () => separator), descr: d }
}
