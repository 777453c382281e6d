/*
 * Writes a line of text paths to a binary stream and reads it back. A line holds lists of items,
 * an item holds paths and a path holds commands, with a count in front of each sequence. The
 * fields have no names or tags in the stream, so each reading function must take them in exactly
 * the order in which its counterpart writes them. A change to one side, or to the order of
 * `storedLists`, needs the same change on the other side and makes data stored earlier unreadable.
 */
import { CRunProps } from '../../../word/text/props/run-props'
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import { commandLengths } from '../geometry/path-numbers'
import type { RecordedPath } from './path-recording'
import { LineList, TextPathItem, TextPathLine, type RecordedPen } from './text-path-records'

/** Order in which the lists of a line are stored. */
const storedLists = [
  LineList.Text,
  LineList.SourceFills,
  LineList.SourceLines,
  LineList.Shading,
  LineList.Underlines,
  LineList.DoubleStrikes,
  LineList.OtherLines,
  LineList.Strikes,
  LineList.Leaders,
  LineList.Source,
]

/**
 * An empty list still takes up its count of 0, since the reader expects all lists. The index of
 * the line isn't stored; `readLine` gets it from its caller.
 */
export function writeLine(stream: MemoryStream, line: TextPathLine): void {
  for (const list of storedLists) {
    const items = line.items(list)
    stream.writeInt32(items.length)
    for (const item of items) writeItem(stream, item)
  }
}

/** Reads a line. The caller must check `stream.damaged` afterwards. */
export function readLine(stream: BinaryStreamReader, index = 0): TextPathLine {
  const line = new TextPathLine(index)
  for (const list of storedLists) {
    const items = line.items(list)
    // The loop also ends when the stream runs out of bytes, so a count that is too high doesn't
    // add items without data.
    for (let count = stream.available(stream.readUInt32()); count > 0 && stream.bytesLeft > 0; count--) {
      items.push(readItem(stream))
    }
  }
  return line
}

function writeItem(stream: MemoryStream, { props, pen, comment, staysAlone, paths }: TextPathItem): void {
  props.write(stream)
  // A boolean in front of the pen, and another in front of the comment, tells the reader whether
  // the value follows.
  stream.writeBool(pen !== undefined)
  if (pen) for (const value of [pen.red, pen.green, pen.blue, pen.alpha, pen.width]) stream.writeDouble(value)
  stream.writeBool(comment !== undefined)
  if (comment !== undefined) stream.writeString(comment)
  stream.writeBool(staysAlone)
  stream.writeInt32(paths.length)
  for (const path of paths) writePath(stream, path)
}

function readItem(stream: BinaryStreamReader): TextPathItem {
  const props = new CRunProps().read(stream).share()
  const item = new TextPathItem(props, stream.readBool() ? readPen(stream) : undefined)
  if (stream.readBool()) item.comment = stream.readString()
  item.staysAlone = stream.readBool()
  for (let count = stream.available(stream.readUInt32()); count > 0 && stream.bytesLeft > 0; count--) {
    item.paths.push(readPath(stream))
  }
  return item
}

function readPen(stream: BinaryStreamReader): RecordedPen {
  const [red, green, blue, alpha, width] = [0, 1, 2, 3, 4].map(() => stream.readDouble()) as [
    number,
    number,
    number,
    number,
    number,
  ]
  return { red, green, blue, alpha, width }
}

function writePath(stream: MemoryStream, { numbers, x, y, isFilled, isStroked }: RecordedPath): void {
  stream.writeDouble(x)
  stream.writeDouble(y)
  stream.writeBool(isFilled)
  stream.writeBool(isStroked)
  const starts: number[] = []
  // `numbers` is flat, with each command id followed by its coordinates, and a command's length
  // includes the id. A move, a line and a close have the lengths 3, 3 and 1, so they start at 0, 3
  // and 6, and the stored count is 3 commands, not 7 numbers.
  for (let at = 0; at < numbers.length; at += commandLengths[numbers[at]!]!) starts.push(at)
  stream.writeInt32(starts.length)
  for (const start of starts) {
    const id = numbers[start]!
    stream.writeByte(id)
    for (let i = 1; i < commandLengths[id]!; i++) stream.writeDouble(numbers[start + i]!)
  }
}

function readPath(stream: BinaryStreamReader): RecordedPath {
  // The elements are evaluated from left to right, which is the order in which `writePath` stored
  // them.
  const [x, y, isFilled, isStroked] = [stream.readDouble(), stream.readDouble(), stream.readBool(), stream.readBool()]
  const numbers: number[] = []
  for (let count = stream.available(stream.readUInt32()); count > 0 && stream.bytesLeft > 0; count--) {
    const id = stream.readByte()
    const length = commandLengths[id]
    if (length === undefined) {
      // Without a known length, there is no telling where the next command starts, so the path
      // ends here and keeps the commands read so far.
      stream.damaged = true
      break
    }
    numbers.push(id)
    for (let i = 1; i < length; i++) numbers.push(stream.readDouble())
  }
  return { numbers, x, y, isFilled, isStroked }
}
