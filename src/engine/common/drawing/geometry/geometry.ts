import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import { enumeration, list, nested, part, record, string, type Fields } from '../../base/records/records'
import { registerHigherRecord } from '../format/higher-records'
import {
  CPathCommandList,
  maxPathCommands,
  pathCommandForms,
  type PathCommand,
  type PathCommandId,
  type PathValue,
} from './path-commands'

/** Formulas of guides by their names in files. */
export const GuideFormula = {
  '*/': 0,
  '+-': 1,
  '+/': 2,
  '?:': 3,
  abs: 4,
  at2: 5,
  cat2: 6,
  cos: 7,
  max: 8,
  mod: 9,
  pin: 10,
  sat2: 11,
  sin: 12,
  sqrt: 13,
  tan: 14,
  val: 15,
  min: 16,
} as const
export type GuideFormula = (typeof GuideFormula)[keyof typeof GuideFormula]

// Text fields in these records contain the name of a guide or a number. Angles are in 1/60,000 degree.

/** Named value that is calculated from other values. */
export class CGuide extends record(
  { name: string, fmla: enumeration(GuideFormula), x: string, y: string, z: string },
  'flags',
) {}

/** Value that the user changes with a handle. */
export class CAdjustment extends record({ name: string, value: string }, 'flags') {}

export class CGuidePoint extends record({ x: string, y: string }, 'flags') {}

/** Handle that sets one adjustment with its horizontal movement, one with its vertical movement, or both. */
export class CHandleXY extends record(
  {
    gdRefX: string,
    minX: string,
    maxX: string,
    gdRefY: string,
    minY: string,
    maxY: string,
    pos: part(CGuidePoint),
  },
  'flags',
) {}

/** Handle that sets an angle and a distance from the centre. */
export class CHandlePolar extends record(
  {
    gdRefAng: string,
    minAng: string,
    maxAng: string,
    gdRefR: string,
    minR: string,
    maxR: string,
    pos: part(CGuidePoint),
  },
  'flags',
) {}

/** Place where a connector can be tied, and the direction in which the connector leaves. */
export class CConnectionSite extends record({ ang: string, pos: part(CGuidePoint) }, 'flags') {}

/** Rectangle for the text of a drawing. */
export class CGuideRect extends record({ l: string, t: string, r: string, b: string }, 'flags') {}

/** Largest number of guides in an outline. Further ones are left out. */
export const maxGuides = 10_000

/**
 * Outline of a drawing, independent of its size. It is an immutable value shared by many drawings; use
 * `GeometryBuilder` to make a changed one.
 * A preset geometry contains only its name and the adjustments that differ from those of the preset. `wholeGeometry` in
 * `preset-geometries` adds the lists of the preset. Lists that the geometry contains itself take precedence.
 */
export class Geometry extends record(
  {
    preset: string,
    adjustments: list(nested(CAdjustment)),
    guides: list(nested(CGuide)),
    xyHandles: list(nested(CHandleXY)),
    polarHandles: list(nested(CHandlePolar)),
    connectionSites: list(nested(CConnectionSite)),
    rect: nested(CGuideRect),
    paths: list(nested(CPathCommandList)),
  },
  'flags',
) {
  override read(stream: BinaryStreamReader): this {
    super.read(stream)
    if (this.guides && this.guides.length > maxGuides) {
      this.guides = this.guides.slice(0, maxGuides)
      stream.damaged = true
    }
    return this
  }
}

registerHigherRecord('geometry', Geometry)

/** Fill and line settings of a path, and the size that its coordinates refer to. */
type PathOptions = Partial<Omit<Fields<typeof CPathCommandList.rows>, 'commands'>>

const idByEntryKind: ReadonlyMap<unknown, PathCommandId> = new Map(
  pathCommandForms.map(({ entryKind, id }) => [entryKind, id]),
)

/** Builds a geometry step by step, from nothing or from an existing geometry. */
export class GeometryBuilder {
  /** Whether something was left out because a limit was exceeded. Readers of files then report the file as damaged. */
  isCut = false
  private readonly start: Readonly<Geometry>
  private preset: string | undefined
  private rect: Readonly<CGuideRect> | undefined
  private readonly adjustments: Readonly<CAdjustment>[]
  private readonly guides: Readonly<CGuide>[]
  private readonly xyHandles: Readonly<CHandleXY>[]
  private readonly polarHandles: Readonly<CHandlePolar>[]
  private readonly connectionSites: Readonly<CConnectionSite>[]
  private readonly paths: Readonly<CPathCommandList>[]
  /** Commands of the last path, while commands are being added to it. */
  private commands: PathCommand[] | undefined
  private commandCount: number

  constructor(start: Readonly<Geometry> = new Geometry()) {
    this.start = start
    this.preset = start.preset
    this.rect = start.rect
    this.adjustments = [...(start.adjustments ?? [])]
    this.guides = [...(start.guides ?? [])]
    this.xyHandles = [...(start.xyHandles ?? [])]
    this.polarHandles = [...(start.polarHandles ?? [])]
    this.connectionSites = [...(start.connectionSites ?? [])]
    this.paths = [...(start.paths ?? [])]
    this.commandCount = this.paths.reduce((count, { commands = [] }) => count + commands.length, 0)
  }

  /** Sets the name of the preset, or undefined for a custom outline. */
  setPreset(name: string | undefined): this {
    this.preset = name
    return this
  }

  addGuide(name: string, fmla: GuideFormula | undefined, x?: string, y?: string, z?: string): this {
    if (this.guides.length < maxGuides) this.guides.push(new CGuide({ name, fmla, x, y, z }))
    else this.isCut = true
    return this
  }

  /** Adds or replaces an adjustment. `_fmla` is ignored, because the formula of an adjustment is always `val`. */
  addAdj(name: string, _fmla: GuideFormula | undefined, value: string | undefined): this {
    const adjustment = new CAdjustment({ name, value })
    const index = this.adjustments.findIndex(other => other.name === name)
    if (index >= 0) this.adjustments[index] = adjustment
    else if (this.adjustments.length < maxGuides) this.adjustments.push(adjustment)
    else this.isCut = true
    return this
  }

  setAdjValue(name: string, value: string): this {
    return this.addAdj(name, GuideFormula.val, value)
  }

  addHandleXY(
    gdRefX?: string,
    minX?: string,
    maxX?: string,
    gdRefY?: string,
    minY?: string,
    maxY?: string,
    x?: string,
    y?: string,
  ): this {
    this.xyHandles.push(new CHandleXY({ gdRefX, minX, maxX, gdRefY, minY, maxY, pos: new CGuidePoint({ x, y }) }))
    return this
  }

  addHandlePolar(
    gdRefAng?: string,
    minAng?: string,
    maxAng?: string,
    gdRefR?: string,
    minR?: string,
    maxR?: string,
    x?: string,
    y?: string,
  ): this {
    const pos = new CGuidePoint({ x, y })
    this.polarHandles.push(new CHandlePolar({ gdRefAng, minAng, maxAng, gdRefR, minR, maxR, pos }))
    return this
  }

  addCnx(ang: string, x: string, y: string): this {
    this.connectionSites.push(new CConnectionSite({ ang, pos: new CGuidePoint({ x, y }) }))
    return this
  }

  addRect(l: string, t: string, r: string, b: string): this {
    this.rect = new CGuideRect({ l, t, r, b })
    return this
  }

  addPath(path: Readonly<CPathCommandList>): this {
    this.startPath(path)
    for (const command of path.commands ?? []) this.addCommand(command)
    return this
  }

  startPath({ extrusionOk, fill, stroke, pathW, pathH }: PathOptions = {}): this {
    this.finishPath()
    this.paths.push(
      new CPathCommandList({
        extrusionOk: extrusionOk || undefined,
        fill: fill === 'norm' ? undefined : fill,
        stroke: stroke === false ? false : undefined,
        pathW,
        pathH,
      }),
    )
    return this
  }

  /** Adds a command to the last path. `kind` is the `entryKind` in `pathCommandForms`. */
  addPathCommand(kind: number, ...values: readonly PathValue[]): this {
    const id = idByEntryKind.get(kind)
    return id === undefined ? this : this.addCommand({ id, values })
  }

  addCommand(command: PathCommand): this {
    if (this.commandCount >= maxPathCommands) {
      this.isCut = true
      return this
    }
    this.commandCount++
    this.commands ??= [...(this.paths.at(-1)?.commands ?? [])]
    this.commands.push(command)
    return this
  }

  /** Moves the commands added since `startPath` into the last path. */
  private finishPath(): void {
    const { commands } = this
    if (!commands) return
    const path = this.paths.pop()?.copy() ?? new CPathCommandList()
    path.commands = commands
    this.paths.push(path)
    this.commands = undefined
  }

  build(): Readonly<Geometry> {
    this.finishPath()
    const { start, adjustments } = this
    return new Geometry({
      preset: this.preset,
      adjustments: adjustments.length > 0 ? [...adjustments] : undefined,
      guides: grownList(this.guides, start.guides),
      xyHandles: grownList(this.xyHandles, start.xyHandles),
      polarHandles: grownList(this.polarHandles, start.polarHandles),
      connectionSites: grownList(this.connectionSites, start.connectionSites),
      rect: this.rect,
      paths: grownList(this.paths, start.paths),
    }).share()
  }
}

/**
 * Returns the list `start` itself if nothing was added, so that values cached for it stay valid, for example while a
 * handle is dragged. Otherwise returns a copy, because the builder can be used further. An empty list becomes
 * undefined, which means the list of the preset.
 */
function grownList<Item>(items: readonly Item[], start: readonly Item[] = []): readonly Item[] | undefined {
  if (items.length === 0) return undefined
  return items.length === start.length && items.at(-1) === start.at(-1) ? start : [...items]
}
