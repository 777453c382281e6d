/** The worksheet functions by name and by group. Each file of the function library registers its own. */
import { errorValue } from './error-value'
import { type FormulaWords, localWords } from './text/formula-language'
import type { FormulaPlace, FunctionDeclaration } from './formula-function'
import type { Operand } from './operand-types'

type FunctionGroup =
  | 'Database'
  | 'DateAndTime'
  | 'Engineering'
  | 'Financial'
  | 'Information'
  | 'Logical'
  | 'LookupAndReference'
  | 'Mathematical'
  | 'Statistical'
  | 'TextAndData'
  | 'Custom'

/** Functions of each group, in the order of their registration. */
export const FunctionGroups = new Map<FunctionGroup, FunctionDeclaration[]>()

const functionsByName = new Map<string, FunctionDeclaration>()
const functionsByFileName = new Map<string, FunctionDeclaration>()

export const FunctionRegistry = {
  /** Finds a function by its name in formulas or files, regardless of case. */
  find(name: string): FunctionDeclaration | undefined {
    const key = name.toUpperCase()
    return functionsByName.get(key) ?? functionsByFileName.get(key)
  },

  /** Finds a function by its name in the user's language, or by the names that `find` accepts. */
  findLocal(name: string, words: FormulaWords = localWords()): FunctionDeclaration | undefined {
    return functionsByName.get(words.readFunctionName(name) ?? '') ?? FunctionRegistry.find(name)
  },
}

/** Adds functions to a group. They replace functions with the same name. */
export function registerFunctions(group: FunctionGroup, functions: readonly FunctionDeclaration[]): void {
  let members = FunctionGroups.get(group)
  if (!members) FunctionGroups.set(group, (members = []))
  for (const declaration of functions) {
    const at = members.findIndex(({ name }) => name === declaration.name)
    members.splice(at < 0 ? members.length : at, at < 0 ? 0 : 1, declaration)
    functionsByName.set(declaration.name, declaration)
    functionsByFileName.set(functionFileName(declaration).toUpperCase(), declaration)
  }
}

/**
 * Removes a function. Formulas that use it then show the error "#NAME?". Returns false if the group has no such
 * function.
 */
export function unregisterFunction(group: FunctionGroup, name: string): boolean {
  const members = FunctionGroups.get(group) ?? []
  const at = members.findIndex(declaration => declaration.name === name)
  const [declaration] = at < 0 ? [] : members.splice(at, 1)
  if (!declaration) return false
  functionsByName.delete(name)
  functionsByFileName.delete(functionFileName(declaration).toUpperCase())
  return true
}

/** Prefix in files for functions that are newer than the first version of the file format. */
const newerPrefix = '_xlfn.'

export function functionFileName({ name, isNewer, fileName }: FunctionDeclaration): string {
  return fileName ?? (isNewer ? newerPrefix + name : name)
}

/** A function that doesn't exist. It returns the error "#NAME?" until a function with this name is registered. */
export class UnknownFunction implements FunctionDeclaration {
  readonly name: string
  readonly minArguments = 0
  readonly maxArguments = Infinity

  constructor(name: string) {
    this.name = name
  }

  /** Kind of the registered function. A missing one returns a single error even for whole arrays. */
  get returnKind(): FunctionDeclaration['returnKind'] {
    const known = FunctionRegistry.find(this.name)
    return known ? known.returnKind : 'array'
  }

  evaluate(args: readonly Operand[], place: FormulaPlace): Operand {
    return FunctionRegistry.find(this.name)?.evaluate(args, place) ?? errorValue('name')
  }
}

/** Whether the function is a newer one from a file and isn't registered. */
export function isMissingNewerFunction(declaration: FunctionDeclaration): boolean {
  const { name } = declaration
  return declaration instanceof UnknownFunction && name.startsWith(newerPrefix) && !FunctionRegistry.find(name)
}
