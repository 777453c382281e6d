/*
 * Changes the outline of a drawing in two ways: by rebuilding the whole geometry, or by appending
 * a single path command. The first stores a complete new geometry through its field. The second
 * makes a change that holds just a position and a command, and edits copies of the geometry and
 * its last path on undo and redo. That change is also registered by its type, so that it can be
 * created empty and then filled from a stream.
 */
import type { BinaryStreamReader } from '../../../base/binary-stream-reader'
import type { Change } from '../../../base/history/change'
import { makeChange } from '../../../base/history/history'
import { registerChange } from '../../../base/history/zyl-dfh'
import type { MemoryStream } from '../../../base/memory-stream'
import { GeometryBuilder } from '../../geometry/geometry'
import { maxPathCommands, pathCommand, PathCommandId, type PathCommand } from '../../geometry/path-commands'
import { DrawingObjectDFH } from '../drawing-object-dfh'
import { shapeFields } from '../drawing-props'
import { GraphicObjectBase } from '../graphic-object-base'

/** Changes the outline of a drawing with a builder, and records this as one change. */
export function changeGeometry(drawing: GraphicObjectBase, change: (builder: GeometryBuilder) => void): void {
  // A placeholder shape may get its outline here from its layout or master; the result is stored
  // in the drawing itself.
  const builder = new GeometryBuilder(drawing.getGeometry())
  change(builder)
  shapeFields.geometry.set(drawing, builder.build())
}

/**
 * Adds a command to the last path of the drawing's own outline. Only the command is recorded and sent to other users.
 */
export function appendPathCommand(drawing: GraphicObjectBase, command: PathCommand): void {
  const commands = drawing.props.spPr.geometry?.paths?.at(-1)?.commands ?? []
  // A path that is already full stays as it is, and no change is recorded.
  if (commands.length >= maxPathCommands) return
  makeChange(new CPathCommandChange(drawing, commands.length, command))
}

/** Recorded change that adds a command to the last path of an outline. */
class CPathCommandChange implements Change<GraphicObjectBase> {
  readonly type = DrawingObjectDFH.PathCommand
  readonly target: GraphicObjectBase
  /**
   * Index of the command in the last path. With three commands there, it is 3: redo inserts at 3
   * and undo removes the one at 3.
   */
  private position: number
  private command: PathCommand

  constructor(target: GraphicObjectBase, position: number, command: PathCommand) {
    this.target = target
    this.position = position
    this.command = command
  }

  undo(): void {
    this.changeCommands(commands => commands.toSpliced(this.position, 1))
  }

  redo(): void {
    this.changeCommands(commands => commands.toSpliced(this.position, 0, this.command))
  }

  private changeCommands(change: (commands: readonly PathCommand[]) => readonly PathCommand[]): void {
    // Geometry and path are copied before the edit, so whoever holds the previous geometry doesn't
    // see it change.
    const geometry = this.target.props.spPr.geometry?.copy()
    const path = geometry?.paths?.at(-1)?.copy()
    if (!geometry || !path) return
    path.commands = change(path.commands ?? [])
    geometry.paths = [...(geometry.paths ?? []).slice(0, -1), path]
    shapeFields.geometry.put(this.target, geometry.share())
  }

  writeBody(stream: MemoryStream): void {
    stream.writeInt32(this.position)
    pathCommand.write(stream, this.command)
  }

  readBody(stream: BinaryStreamReader): void {
    this.position = stream.readInt32()
    // Fields are read in the order in which `writeBody` writes them. If no command can be read,
    // the one from the constructor stays.
    this.command = pathCommand.read(stream) ?? this.command
  }
}

registerChange(
  DrawingObjectDFH.PathCommand,
  (target: GraphicObjectBase) => new CPathCommandChange(target, 0, { id: PathCommandId.close, values: [] }),
  object => object instanceof GraphicObjectBase,
)
