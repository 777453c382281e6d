import type { RecordedObject } from '../object-registry'
import type { Change, HistoryTarget } from './change'

type ChangeFactory = (target: HistoryTarget) => Change
type ObjectFactory = (id: string) => RecordedObject

const changes = new Map<number, ChangeFactory>()
const objects = new Map<number, ObjectFactory>()

/**
 * The numbers of change types and of the classes of new objects. They share one row of numbers, and stand in the bytes
 * that users exchange. Every subsystem has a block of 1,000 in a file of its own: the ground floor from 0, drawing
 * records from 1,000, text styles and numbering from 2,000, runs from 3,000, paragraphs from 4,000.
 */
export const ZylDFH = {
  NewObject: 1,
  PointDescription: 2,
} as const

/** Says how a change with this number is built, before it reads its body. A number given twice fails. */
export function registerChange(type: number, create: ChangeFactory): void {
  claim(type)
  changes.set(type, create)
}

/** Says how an object of the class with this number is built, before it reads its record. */
export function registerObjectClass(number: number, create: ObjectFactory): void {
  claim(number)
  objects.set(number, create)
}

/** An empty change of `target`, or undefined when the number is unknown. */
export function createChange(type: number, target: HistoryTarget): Change | undefined {
  return changes.get(type)?.(target)
}

/** An empty object, not yet registered, or undefined when the number is unknown. */
export function createObject(number: number, id: string): RecordedObject | undefined {
  return objects.get(number)?.(id)
}

function claim(number: number): void {
  if (changes.has(number) || objects.has(number)) throw new Error(`The history number ${number} is given twice`)
}
