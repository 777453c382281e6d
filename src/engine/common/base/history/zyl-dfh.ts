/** Numbers of change types, actions and object classes, and the functions that create their objects. */
import type { RecordedObject } from '../object-registry'
import type { Change, HistoryTarget } from './change'

/**
 * Numbers of the change types in this folder. Change types and classes of new objects share one range of numbers, which
 * are part of the data that users exchange. Each part of the program has a block of 1,000 numbers, which it defines in
 * its own file. The last hundred of a block are for test models. Their numbers must also be unique, because tests can
 * share one engine. The blocks are:
 * - 0: this folder
 * - 1,000: drawing records
 * - 2,000: styles and numbering
 * - 3,000: runs
 * - 4,000: paragraphs
 * - 5,000: containers of text
 * - 6,000: text tables
 * - 7,000: equations
 * - 8,000: drawing objects
 * - 9,000: charts
 * - 10,000: SmartArt
 * - 11,000: text documents
 * - 12,000: presentations
 * - 13,000: workbooks and sheets
 * - 14,000: comments
 * - 15,000: PDF files
 */
export const ZylDFH = {
  NewObject: 1,
  PointDescription: 2,
  RecalcEntry: 3,
  InputGroupStart: 4,
  InputGroupEnd: 5,
} as const

/**
 * Kinds of user action, stored in history points. These are only the ones that the history itself checks. Commands
 * define their own numbers in the block of their part of the program.
 */
export const ActionDescription = {
  Unnamed: 0,
  /** Typing a letter, digit or other character on the keyboard. */
  TypeText: 1,
  TypeSpace: 2,
  TypeTab: 3,
  /** Inserting text from a program as if it had been typed. */
  InsertTypedText: 4,
  /** Composing text with an input method. Provisional text can be enclosed in input group marks. */
  ComposeText: 5,
  CorrectTypedText: 6,
  AutoCorrectText: 7,
  /** Replacing all matches of a search. */
  ReplaceAll: 8,
  Script: 9,
} as const

/** Actions that include the actions inside them in their own undo step. */
export const absorbingDescriptions: ReadonlySet<number> = new Set([
  ActionDescription.ReplaceAll,
  ActionDescription.Script,
])

/**
 * Function that creates an empty change. Declared as a method, so that its parameter can have a narrower type.
 * `IsTarget` rejects targets of other classes.
 */
type ChangeFactory<Target extends HistoryTarget = HistoryTarget> = { create(target: Target): Change }['create']
type ObjectFactory = (id: string) => RecordedObject
/**
 * Returns whether changes of a type can have `object` as their target. Needed because damaged data can refer to any
 * object.
 */
export type IsTarget = (object: HistoryTarget) => boolean

const changeFactories = new Map<number, { readonly create: ChangeFactory; readonly isTarget: IsTarget | undefined }>()
const objectFactories = new Map<number, ObjectFactory>()

/**
 * Registers a type of change. `create` returns an empty change, which then reads its body. Throws if the number is
 * already used.
 */
export function registerChange<Target extends HistoryTarget>(
  type: number,
  create: ChangeFactory<Target>,
  isTarget?: IsTarget,
): void {
  claim(type)
  changeFactories.set(type, { create, isTarget })
}

/** Returns a check that accepts only objects of the given class. */
export function ofClass(classNumber: number): IsTarget {
  return object => 'classNumber' in object && object.classNumber === classNumber
}

/**
 * Registers a class of model objects. `create` returns an empty object with the given id, which then reads its record.
 * Throws if the number is already used.
 */
export function registerObjectClass(classNumber: number, create: ObjectFactory): void {
  claim(classNumber)
  objectFactories.set(classNumber, create)
}

export function isObjectClass(classNumber: number): boolean {
  return objectFactories.has(classNumber)
}

/** Creates an empty change. Returns undefined if the type is unknown or doesn't allow this target. */
export function createChange(type: number, target: HistoryTarget): Change | undefined {
  const { create, isTarget } = changeFactories.get(type) ?? {}
  return isTarget && !isTarget(target) ? undefined : create?.(target)
}

/** Creates an empty object. Returns undefined if the class is unknown. */
export function createObject(classNumber: number, id: string): RecordedObject | undefined {
  return objectFactories.get(classNumber)?.(id)
}

function claim(number: number): void {
  if (changeFactories.has(number) || objectFactories.has(number)) {
    throw new Error(`The history number ${number} is given twice`)
  }
}
