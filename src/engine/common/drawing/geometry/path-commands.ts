import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import { bool, double, Kind, record, string } from '../../base/records/records'

/** Name of a guide, or a number, which can also be given as a string. */
export type PathValue = string | number

/** Numbers of the path commands in the model, in recorded changes and in JSON. */
export const PathCommandId = {
  moveTo: 0,
  lnTo: 1,
  arcTo: 2,
  quadBezTo: 3,
  cubicBezTo: 4,
  close: 5,
  /** Second form of an arc, drawn like `arcTo`. */
  secondArc: 6,
  /** Command with six values that is drawn like `cubicBezTo`, but ignored in hit tests. */
  segment: 7,
} as const
export type PathCommandId = (typeof PathCommandId)[keyof typeof PathCommandId]

/** Command of a path. Its `values` are in the order given by `pathCommandForms`. */
export interface PathCommand {
  readonly id: PathCommandId
  readonly values: readonly PathValue[]
}

interface PathCommandForm {
  readonly id: PathCommandId
  /** Number under which `addPathCommand` accepts the command. */
  readonly entryKind?: number
  /** Type of the command's record in files. */
  readonly fileType?: number
  /** Name in JSON. The names of the two curves are swapped there. */
  readonly jsonName?: string
  readonly values: readonly string[]
}

const point = ['x', 'y']
const quadratic = ['x0', 'y0', 'x1', 'y1']
const cubic = [...quadratic, 'x2', 'y2']

/** Forms of the path commands, indexed by `PathCommandId`. */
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

/** Largest number of commands in an outline. Further ones are left out. */
export const maxPathCommands = 1_000_000

/** Swaps the radii of an arc, which are stored in the opposite order. */
const storedOrder = (id: PathCommandId, values: readonly PathValue[]): readonly PathValue[] => {
  const [wR = 0, hR = 0, ...angles] = values
  return id === PathCommandId.arcTo ? [hR, wR, ...angles] : values
}

/**
 * Stored form of a path command: its id, whether any of its values were numbers instead of strings, and the values as
 * strings.
 */
export const pathCommand = new (class extends Kind<PathCommand> {
  write(stream: MemoryStream, { id, values }: PathCommand): void {
    // Readers expect all values. Missing ones count as 0.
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
    while (commands.length < Math.min(count, maxPathCommands) && stream.bytesLeft > 0) {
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

/**
 * One path of an outline, before it is calculated for a size. `GeometryBuilder` leaves fields unset that have their
 * default value.
 */
export class CPathCommandList extends record(
  {
    commands: commandList,
    extrusionOk: bool.default(false),
    /** How the path is filled, for example "darken", or "none". */
    fill: string.default('norm'),
    stroke: bool.default(true),
    /** Width that the coordinates refer to. Without it they are in EMU and don't scale with the drawing. */
    pathW: double,
    /** Height that the coordinates refer to, like `pathW`. */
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
