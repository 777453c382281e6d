/*
 * Gives the history tests a small tree of objects with three kinds of recorded content: fields of
 * a property record, single letters and child headings. Tests edit a heading through the exported
 * fields and lists instead of its members, so that the edits reach the history. Loading the module
 * registers the class, which lets a heading be created again from its id and then filled from a
 * stream.
 */
import type { BinaryStreamReader } from '../binary-stream-reader'
import type { MemoryStream } from '../memory-stream'
import { objectRegistry, type RecordedObject } from '../object-registry'
import { recordedFields } from '../records/recorded-fields'
import { int32, record, reference, string } from '../records/records'
import { RecordedList } from './content-change'
import { registerObjectClass } from './zyl-dfh'

export class HeadingProps extends record({ Title: string, Level: int32 }) {}

/** A small model for tests. Headings have a text, a record of properties and further headings below them. */
export class Heading implements RecordedObject {
  readonly id: string
  readonly classNumber = 950
  props = new HeadingProps().share()
  readonly letters: string[] = []
  readonly below: Heading[] = []

  constructor(id = objectRegistry.newId()) {
    this.id = id
    objectRegistry.register(this)
  }

  writeRecord(stream: MemoryStream): void {
    this.props.write(stream)
    stream.writeString(this.letters.join(''))
    objectRegistry.writeReferences(stream, this.below)
  }

  /**
   * Reads in the order of `writeRecord` and appends to both lists, so the heading's lists must
   * still be empty. References that don't give a heading are dropped.
   */
  readRecord(stream: BinaryStreamReader): void {
    this.props = new HeadingProps().read(stream).share()
    this.letters.push(...stream.readString().split(''))
    this.below.push(...objectRegistry.readReferences(stream).filter(object => object instanceof Heading))
  }
}
// Must be the same number as `classNumber`, which is written for a new heading and selects this
// function on reading.
registerObjectClass(950, id => new Heading(id))

export const headingFields = recordedFields(
  HeadingProps,
  {
    get: (heading: Heading) => heading.props,
    put(heading, props) {
      heading.props = props
    },
  },
  { Title: 951, Level: 952 },
)

export const letters = new RecordedList<Heading, string>({
  addType: 953,
  removeType: 954,
  isSecondary: true,
  items: heading => heading.letters,
  form: { write: (stream, letter) => stream.writeString(letter), read: stream => stream.readString() },
  codeOf: letter => letter.charCodeAt(0),
})

/**
 * Records one change with an item per UTF-16 unit, so 'abc' gives three items.
 */
export function insertText(heading: Heading, position: number, text: string): void {
  letters.insert(heading, position, text.split(''))
}

export const headingsBelow = new RecordedList<Heading, Heading>({
  addType: 955,
  removeType: 956,
  items: heading => heading.below,
  form: reference(object => object instanceof Heading),
})

/** Returns the complete content of a heading as one text. */
export function describe(heading: Heading): string {
  const { Title = '', Level = '' } = heading.props
  return `${heading.id} ${Title}/${Level} "${heading.letters.join('')}" [${heading.below.map(describe).join(', ')}]`
}
