import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import { bool, double, Kind, record, string } from '../../base/records/records'

/** The name of a guide, or a number, which may stand as text. */
export type PathValue = string | number

/** How a command is numbered in the model, in the bytes of the history and in JSON. */
export const PathCommandId = {
  moveTo: 0,
  lnTo: 1,
  arcTo: 2,
  quadBezTo: 3,
  cubicBezTo: 4,
  close: 5,
  /** Drawn like `arcTo`. */
  secondArc: 6,
  /** Six values, drawn like those of `cubicBezTo`, but never hit. */
  segment: 7,
} as const
export type PathCommandId = (typeof PathCommandId)[keyof typeof PathCommandId]

/** `values` stand in the order that `pathCommandForms` names them in. */
export interface PathCommand {
  readonly id: PathCommandId
  readonly values: readonly PathValue[]
}

interface PathCommandForm {
  readonly id: PathCommandId
  /** The kind that `addPathCommand` takes. A path begins with `startPath`. */
  readonly entryKind?: number
  /** The type of the command's record in files. */
  readonly fileType?: number
  /** The name in JSON, where those of the two curves are swapped. */
  readonly jsonName?: string
  readonly values: readonly string[]
}

const point = ['x', 'y']
const quadratic = ['x0', 'y0', 'x1', 'y1']
const cubic = [...quadratic, 'x2', 'y2']

/** By id. */
export const pathCommandForms: readonly PathCommandForm[] = [
  { id: PathCommandId.moveTo, entryKind: 1, fileType: 1, jsonName: 'moveTo', values: point },
  { id: PathCommandId.lnTo, entryKind: 2, fileType: 2, jsonName: 'lnTo', values: point },
  { id: PathCommandId.arcTo, entryKind: 3, fileType: 5, jsonName: 'arcTo', values: ['wR', 'hR', 'stAng', 'swAng'] },
  { id: PathCommandId.quadBezTo, entryKind: 4, fileType: 6, jsonName: 'cubicBezTo', values: quadratic },
  { id: PathCommandId.cubicBezTo, entryKind: 5, fileType: 4, jsonName: 'quadBezTo', values: cubic },
  { id: PathCommandId.close, entryKind: 6, fileType: 3, jsonName: 'close', values: [] },
  { id: PathCommandId.secondArc, values: [] },
  { id: PathCommandId.segment, entryKind: 7, values: [] },
]

/** More commands of one outline are left out. */
export const maxPathCommands = 1_000_000

/** The radii of an arc stand in the bytes the other way round. */
const storedOrder = (id: PathCommandId, values: readonly PathValue[]): readonly PathValue[] => {
  const [wR = 0, hR = 0, ...angles] = values
  return id === PathCommandId.arcTo ? [hR, wR, ...angles] : values
}

/** One command: its id, whether numbers among its values are numbers rather than text, and the values as text. */
export const pathCommand = new (class extends Kind<PathCommand> {
  write(stream: MemoryStream, { id, values }: PathCommand): void {
    // Whoever reads expects all values, and what is missing counts as 0 anyway.
    const all = (pathCommandForms[id]?.values ?? []).map((_, i) => values[i] ?? 0)
    stream.writeInt32(id)
    stream.writeBool(values.some(value => typeof value === 'number'))
    for (const value of storedOrder(id, all)) stream.writeString(String(value))
  }

  read(stream: BinaryStreamReader): PathCommand | undefined {
    const form = pathCommandForms[stream.readInt32()]
    const hasNumbers = stream.readBool()
    if (!form) {
      stream.damaged = true
      return undefined
    }
    const values = form.values.map(() => {
      const text = stream.readString()
      return hasNumbers && text.trim() !== '' && Number.isFinite(Number(text)) ? Number(text) : text
    })
    return { id: form.id, values: storedOrder(form.id, values) }
  }

  override isSame(a: PathCommand, b: PathCommand): boolean {
    return a === b || (a.id === b.id && a.values.every((value, i) => value === b.values[i]))
  }
})()

const commandList = new (class extends Kind<readonly PathCommand[]> {
  write(stream: MemoryStream, commands: readonly PathCommand[]): void {
    stream.writeInt32(commands.length)
    for (const command of commands) pathCommand.write(stream, command)
  }

  read(stream: BinaryStreamReader): readonly PathCommand[] {
    const commands: PathCommand[] = []
    const count = stream.available(stream.readUInt32())
    if (count > maxPathCommands) stream.damaged = true
    while (commands.length < Math.min(count, maxPathCommands) && stream.left > 0) {
      const command = pathCommand.read(stream)
      if (!command) break
      commands.push(command)
    }
    return commands
  }

  override isSame(a: readonly PathCommand[], b: readonly PathCommand[]): boolean {
    return a.length === b.length && a.every((command, i) => b[i] !== undefined && pathCommand.isSame(command, b[i]))
  }
})()

/** One path of an outline, as it was given. What is the default is not set: `GeometryBuilder` sees to it. */
export class CPathCommandList extends record(
  {
    commands: commandList,
    extrusionOk: bool.default(false),
    /** "none": the path is not filled. */
    fill: string.default('norm'),
    stroke: bool.default(true),
    /** The size that the commands are drawn for; without it they are for the drawing's own size, in EMU. */
    pathW: double,
    pathH: double,
  },
  'flags',
) {
  get isFilled(): boolean {
    return this.fill !== 'none'
  }

  get isStroked(): boolean {
    return this.stroke !== false
  }
}
