import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { DrawingBinaryWriter } from '../../base/records/attribute-block-records'
import { attributeBlock } from '../../base/records/forms'
import { part, record, uint32 } from '../../base/records/records'

/** Corners, ends and dashes of a line, as the numbers that files use. */
export class CLineAttributes extends record({
  rounding: uint32,
  start: uint32,
  startSize: uint32,
  end: uint32,
  endSize: uint32,
  pattern: uint32,
}) {}

/** Appearance of a line that seems to be drawn by hand. */
export class CSketchAttributes extends record({
  lineAmplitude: uint32,
  fillAmplitude: uint32,
  lineWeight: uint32,
  pointCount: uint32,
}) {}

const lineForm = attributeBlock(CLineAttributes, {
  rounding: 0,
  start: 1,
  startSize: 2,
  end: 3,
  endSize: 4,
  pattern: 5,
})
const sketchForm = attributeBlock(CSketchAttributes, {
  lineAmplitude: 0,
  fillAmplitude: 1,
  lineWeight: 2,
  pointCount: 3,
})

const lineChild = 0
const sketchChild = 1

/** Two groups of line attributes. In files, each group is a child of the record that contains them. */
export class CAttributeGroupRecord extends record({ line: part(CLineAttributes), sketch: part(CSketchAttributes) }) {
  /** Writes the groups. The first group is written even if it is empty. */
  writeChildren(writer: DrawingBinaryWriter): void {
    const { line, sketch } = this
    writer.writeChild(lineChild, line, () => lineForm.write(writer.stream, line))
    if (sketch.hasAny()) writer.writeChild(sketchChild, sketch, () => sketchForm.write(writer.stream, sketch))
  }

  /**
   * Reads a group, beginning with its length. Returns false and reads nothing if `type` is neither of the two groups.
   */
  readChild(type: number, stream: BinaryStreamReader): boolean {
    if (type === lineChild) this.line = lineForm.read(stream, stream.readUInt32())
    else if (type === sketchChild) this.sketch = sketchForm.read(stream, stream.readUInt32())
    else return false
    return true
  }
}
