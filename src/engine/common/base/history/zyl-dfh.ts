/** The numbers of changes, actions and classes of objects, and what is made by them. */
import type { RecordedObject } from '../object-registry'
import type { Change, HistoryTarget } from './change'

/**
 * The ground floor's numbers of change types and of the classes of new objects. Both share one row of numbers, which
 * stand in the bytes that users exchange. Every subsystem has a block of 1,000 and names its numbers in a file of its own.
 * The last hundred are for test models, no two of which share a number either, for tests run side by side in one engine:
 *
 *      0  ground floor           5,000  containers of text    10,000  SmartArt
 *  1,000  drawing records        6,000  text tables           11,000  text documents
 *  2,000  styles, numbering      7,000  equations             12,000  presentations
 *  3,000  runs                   8,000  drawing objects       13,000  workbooks and sheets
 *  4,000  paragraphs             9,000  charts                14,000  comments
 *                                                        15,000  PDF files
 */
export const ZylDFH = {
  NewObject: 1,
  PointDescription: 2,
  RecalcEntry: 3,
  InputGroupStart: 4,
  InputGroupEnd: 5,
} as const

/**
 * What an action was, as its history point says. These are the descriptions that the history itself looks at; commands
 * give numbers of their own from the block of their subsystem.
 */
export const ActionDescription = {
  Unnamed: 0,
  /** A letter, digit or sign from the keyboard. */
  TypeText: 1,
  TypeSpace: 2,
  TypeTab: 3,
  /** Text that a program put in as if it had been typed. */
  InsertTypedText: 4,
  /** Text composed with an input method; what it only tried stands between input group marks. */
  ComposeText: 5,
  CorrectTypedText: 6,
  AutoCorrectText: 7,
  /** Replaces everything that a search has found. */
  ReplaceAll: 8,
  Script: 9,
} as const

/** What happens inside of such an action belongs to its undo step. */
export const absorbingDescriptions: ReadonlySet<number> = new Set([
  ActionDescription.ReplaceAll,
  ActionDescription.Script,
])

/** Method parameters may be narrower than declared: `IsTarget` keeps targets of other classes away. */
type ChangeFactory<Target extends HistoryTarget = HistoryTarget> = { create(target: Target): Change }['create']
type ObjectFactory = (id: string) => RecordedObject
/** Whether changes of a type can have the object as their target: damaged bytes can name any. */
export type IsTarget = (object: HistoryTarget) => boolean

const changeFactories = new Map<number, { readonly create: ChangeFactory; readonly isTarget: IsTarget | undefined }>()
const objectFactories = new Map<number, ObjectFactory>()

/** `create` builds an empty change, which then reads its body. A number that is given twice fails. */
export function registerChange<Target extends HistoryTarget>(
  type: number,
  create: ChangeFactory<Target>,
  isTarget?: IsTarget,
): void {
  claim(type)
  changeFactories.set(type, { create, isTarget })
}

/** The targets are objects of the class with that number. */
export function ofClass(classNumber: number): IsTarget {
  return object => 'classNumber' in object && object.classNumber === classNumber
}

/** `create` builds an empty object under the given id, which then reads its record. A number that is given twice fails. */
export function registerObjectClass(classNumber: number, create: ObjectFactory): void {
  claim(classNumber)
  objectFactories.set(classNumber, create)
}

export function isObjectClass(classNumber: number): boolean {
  return objectFactories.has(classNumber)
}

/** Undefined when the number is unknown, or its changes are not for such a target. */
export function createChange(type: number, target: HistoryTarget): Change | undefined {
  const { create, isTarget } = changeFactories.get(type) ?? {}
  return isTarget && !isTarget(target) ? undefined : create?.(target)
}

/** Undefined when the number is unknown. */
export function createObject(classNumber: number, id: string): RecordedObject | undefined {
  return objectFactories.get(classNumber)?.(id)
}

function claim(number: number): void {
  if (changeFactories.has(number) || objectFactories.has(number)) {
    throw new Error(`The history number ${number} is given twice`)
  }
}
