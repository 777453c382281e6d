/** The worksheet functions by name and by group. Each library file registers its own. */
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

/** In the order in which they were registered. */
export const FunctionGroups = new Map<FunctionGroup, FunctionDeclaration[]>()

const functionsByName = new Map<string, FunctionDeclaration>()
const functionsByFileName = new Map<string, FunctionDeclaration>()

export const FunctionRegistry = {
  /** By the name of the formula language or of files, in any case. */
  find(name: string): FunctionDeclaration | undefined {
    const key = name.toUpperCase()
    return functionsByName.get(key) ?? functionsByFileName.get(key)
  },

  /** By the name in the user's language, or else as `find` does. */
  findLocal(name: string, words: FormulaWords = localWords()): FunctionDeclaration | undefined {
    return functionsByName.get(words.readFunctionName(name) ?? '') ?? FunctionRegistry.find(name)
  },
}

/** A function that is registered again takes the place of the earlier one. */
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

/** False when the group has no function of this name. Formulas that call it show the name error from then on. */
export function unregisterFunction(group: FunctionGroup, name: string): boolean {
  const members = FunctionGroups.get(group) ?? []
  const at = members.findIndex(declaration => declaration.name === name)
  const [declaration] = at < 0 ? [] : members.splice(at, 1)
  if (!declaration) return false
  functionsByName.delete(name)
  functionsByFileName.delete(functionFileName(declaration).toUpperCase())
  return true
}

/** Functions that came after the first version of the file format have it in files. */
const newerPrefix = '_xlfn.'

export function functionFileName({ name, isNewer, fileName }: FunctionDeclaration): string {
  return fileName ?? (isNewer ? newerPrefix + name : name)
}

/** Stands for a function that is not there: the name error, until one of that name is registered. */
export class UnknownFunction implements FunctionDeclaration {
  readonly name: string
  readonly minArguments = 0
  readonly maxArguments = Infinity

  constructor(name: string) {
    this.name = name
  }

  /** One error, however many values it is asked about. */
  get returnKind(): FunctionDeclaration['returnKind'] {
    const known = FunctionRegistry.find(this.name)
    return known ? known.returnKind : 'array'
  }

  evaluate(args: readonly Operand[], place: FormulaPlace): Operand {
    return FunctionRegistry.find(this.name)?.evaluate(args, place) ?? errorValue('name')
  }
}

/** Files have it, and nobody has registered it. */
export function isMissingNewerFunction(declaration: FunctionDeclaration): boolean {
  const { name } = declaration
  return declaration instanceof UnknownFunction && name.startsWith(newerPrefix) && !FunctionRegistry.find(name)
}
