/*
 * Converts the outline of a shape to and from records. A preset shape is stored by its name and
 * adjustments, any other outline with its guides, handles, connection sites, paths and text
 * rectangle. Where the classes in memory differ from the layout in files, a small stored class
 * lies between them and a pair of functions converts both ways. Numbers and names of guides share
 * the same text fields in files. Reading limits the guides and path commands and marks the stream
 * as damaged when it drops some.
 */
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import { codeOfName, nameOfCode } from '../../base/constants/drawing-codes'
import type { MemoryStream } from '../../base/memory-stream'
import { DrawingBinaryReader, DrawingBinaryWriter } from '../../base/records/attribute-block-records'
import { attributeBlock, countedRecords, childRecords } from '../../base/records/forms'
import { byte, converted, Kind, list, nested, record, string } from '../../base/records/records'
import {
  CAdjustment,
  CConnectionSite,
  CGuide,
  CGuidePoint,
  CGuideRect,
  CHandlePolar,
  CHandleXY,
  Geometry,
  GuideFormula,
  maxGuides,
} from '../../drawing/geometry/geometry'
import {
  CPathCommandList,
  maxPathCommands,
  pathCommandForms,
  PathCommandId,
  type PathCommand,
} from '../../drawing/geometry/path-commands'
import { wholeGeometry } from '../../drawing/geometry/preset-geometries'
import { copyFields } from '../stored-fields'
import { oneAttribute, whole } from './kind-records'

// Values and handles

/** A name with its value: a number or the formula of a guide. */
class CNamedFormula extends record({ name: string, formula: string }) {}
/**
 * Shared by adjustments and guides, so a change of its numbers affects both.
 */
const namedFormula = attributeBlock(CNamedFormula, { name: 0, formula: 1 })

/**
 * Reading removes a leading `val `, so `val 50000` and `50000` both give the value `50000`.
 * Writing stores the value as it is.
 */
const adjustments = countedRecords(
  converted<CAdjustment, CNamedFormula>(
    namedFormula,
    ({ name, value }) => new CNamedFormula({ name, formula: value }),
    ({ name, formula }) => new CAdjustment({ name, value: formula?.replace(/^val /, '') }),
  ),
)

/**
 * A guide is stored as one text, the name of its operation followed by up to three operands. An
 * operation `val` with x = `100` becomes `val 100`.
 */
const guides = countedRecords(
  converted<CGuide, CNamedFormula>(
    namedFormula,
    ({ name, fmla = GuideFormula.val, x, y, z }) => {
      // Missing operands are dropped first, since `join` would leave extra spaces for them.
      const words = [nameOfCode(GuideFormula, fmla), x, y, z].filter(word => word !== undefined)
      return new CNamedFormula({ name, formula: words.join(' ') })
    },
    ({ name, formula = '' }) => {
      // Splits at runs of white space; words after the third operand are ignored.
      const [sign = '', x, y, z] = formula.trim().split(/\s+/)
      const fmla = codeOfName(GuideFormula, sign)
      // If the first word is no known operation, it is taken as a plain value: `100` reads like
      // `val 100`.
      return fmla === undefined
        ? new CGuide({ name, fmla: GuideFormula.val, x: sign })
        : new CGuide({ name, fmla, x, y, z })
    },
  ),
)

/**
 * A stored handle of either kind. `first` and `second` name the guides that it sets: for x and y, or for an angle and a
 * radius.
 */
class CStoredHandle extends record({
  x: string,
  y: string,
  first: string,
  second: string,
  maxFirst: string,
  maxSecond: string,
  minFirst: string,
  minSecond: string,
}) {}
const storedHandle = attributeBlock(CStoredHandle, {
  x: 0,
  y: 1,
  first: 2,
  second: 3,
  maxFirst: 4,
  maxSecond: 5,
  minFirst: 6,
  minSecond: 7,
})
/**
 * A handle is an outer record of type 1. It contains record 2 with the attributes and, for a polar
 * handle, the empty record 3.
 */
const handleElement = 1
const handleRecord = 2
/** Empty record that marks a handle as polar. */
const polarMark = 3
/** Largest angle of a full turn, in 1/60,000 degree. A handle with this limit is polar even without `polarMark`. */
const wholeTurn = '21599999'

/** Both kinds of handles, which files have in one list. */
class CHandles extends record({ xy: list(nested(CHandleXY)), polar: list(nested(CHandlePolar)) }) {}

/**
 * Merges two lists into one and separates them again. Handles for x and y are written first, so a
 * file that mixes both kinds is written back in a different order.
 */
class HandleList extends Kind<CHandles> {
  write(stream: MemoryStream, { xy = [], polar = [] }: CHandles): void {
    const writer = new DrawingBinaryWriter(stream)
    const write = (handle: CStoredHandle, isPolar: boolean): void => {
      writer.startRecord(handleElement)
      writer.writeChild(handleRecord, handle, () => storedHandle.write(stream, handle))
      if (isPolar) writer.writeChild(polarMark, handle, () => {})
      writer.endRecord()
    }
    // One count covers both kinds, and must equal the number of outer records that follow.
    stream.writeInt32(xy.length + polar.length)
    for (const { pos, gdRefX, gdRefY, maxX, maxY, minX, minY } of xy) {
      const limits = { maxFirst: maxX, maxSecond: maxY, minFirst: minX, minSecond: minY }
      write(new CStoredHandle({ x: pos.x, y: pos.y, first: gdRefX, second: gdRefY, ...limits }), false)
    }
    for (const { pos, gdRefAng, gdRefR, maxAng, maxR, minAng, minR } of polar) {
      const limits = { maxFirst: maxAng, maxSecond: maxR, minFirst: minAng, minSecond: minR }
      write(new CStoredHandle({ x: pos.x, y: pos.y, first: gdRefAng, second: gdRefR, ...limits }), true)
    }
  }

  read(stream: BinaryStreamReader): CHandles {
    const reader = new DrawingBinaryReader(stream)
    const xy: CHandleXY[] = []
    const polar: CHandlePolar[] = []
    reader.readElements(() => {
      // Both values are collected before the kind is decided, so the order of the two inner
      // records doesn't matter.
      let handle = new CStoredHandle()
      let isPolar = false
      reader.readRecord({
        child(type) {
          if (type === handleRecord) handle = storedHandle.read(stream, stream.readUInt32())
          else if (type === polarMark) isPolar = true
        },
      })
      const { x, y, first, second, maxFirst, maxSecond, minFirst, minSecond } = handle
      const pos = new CGuidePoint({ x, y })
      // The limit is compared as text, so it has to be exactly `21599999`.
      if (isPolar || maxFirst === wholeTurn) {
        const limits = { maxAng: maxFirst, maxR: maxSecond, minAng: minFirst, minR: minSecond }
        polar.push(new CHandlePolar({ pos, gdRefAng: first, gdRefR: second, ...limits }))
      } else {
        const limits = { maxX: maxFirst, maxY: maxSecond, minX: minFirst, minY: minSecond }
        xy.push(new CHandleXY({ pos, gdRefX: first, gdRefY: second, ...limits }))
      }
    })
    return new CHandles({ xy, polar })
  }
}

/**
 * Connection site with its position flattened, because files have x and y as attributes beside the
 * angle.
 */
class CStoredSite extends record({ ang: string, x: string, y: string }) {}

const connectionSites = countedRecords(
  converted<CConnectionSite, CStoredSite>(
    attributeBlock(CStoredSite, { ang: 0, x: 1, y: 2 }),
    ({ ang, pos }) => new CStoredSite({ ang, x: pos.x, y: pos.y }),
    ({ ang, x, y }) => new CConnectionSite({ ang, pos: new CGuidePoint({ x, y }) }),
  ),
)

const textRectangle = attributeBlock(CGuideRect, { l: 0, t: 1, r: 2, b: 3 })

// Paths

const commandByFileType = new Map(pathCommandForms.map(form => [form.fileType, form]))
/** Commands that have no type in files, with the similar command that is written instead. */
export const substitutes: ReadonlyMap<number, PathCommandId> = new Map([
  [PathCommandId.secondArc, PathCommandId.arcTo],
  [PathCommandId.segment, PathCommandId.cubicBezTo],
])

/** The commands of a path. Each is a record inside an empty outer record, with its values as text. */
class CommandList extends Kind<readonly PathCommand[]> {
  /**
   * Writes the count, then two nested records per command. Commands without values get no
   * attributes, and `read` relies on that.
   */
  write(stream: MemoryStream, commands: readonly PathCommand[]): void {
    const writer = new DrawingBinaryWriter(stream)
    stream.writeInt32(commands.length)
    for (const { id, values } of commands) {
      // The list of forms is indexed by command id. Substitutes are looked up first, so a
      // `segment` is written with the type and number of values of `cubicBezTo`.
      const form = pathCommandForms[substitutes.get(id) ?? id]
      writer.startRecord(0)
      // A command without a form still gets its records, with type 0, so that the count written
      // above stays right.
      writer.startRecord(form?.fileType ?? 0)
      if (form && form.values.length > 0) {
        writer.startAttributes()
        // Values are text because they can be names of guides. Missing ones are written as 0, and
        // those beyond the form's number are left out.
        for (let i = 0; i < form.values.length; i++) writer.writeAttribute(i, string, String(values[i] ?? 0))
        writer.endAttributes()
      }
      writer.endRecord()
      writer.endRecord()
    }
  }

  read(stream: BinaryStreamReader): readonly PathCommand[] {
    const reader = new DrawingBinaryReader(stream)
    const commands: PathCommand[] = []
    reader.readElements(() => {
      // Skips the length of the outer record; the next byte is the type of the inner one, which
      // identifies the command.
      stream.skip(4)
      const form = commandByFileType.get(stream.readByte())
      if (!form) return
      // Checked before a command is added, so the list never exceeds `maxPathCommands`. Further
      // commands are dropped.
      if (commands.length >= maxPathCommands) {
        stream.damaged = true
        return
      }
      // Starts with zeros, so an attribute missing in the file counts as 0, as it does in `write`.
      const values: (string | number)[] = form.values.map(() => 0)
      if (values.length > 0) {
        stream.skip(4)
        reader.readAttributes(index => {
          const text = stream.readString()
          // The text is read even if its index is too high, since the stream must move past it.
          if (index < values.length) values[index] = valueOf(text)
          return true
        })
      }
      commands.push({ id: form.id, values })
    })
    return commands
  }
}

/**
 * `100` becomes a number, while `w` stays text as the name of a guide. Blank text is checked
 * separately because `Number` would turn it into 0.
 */
function valueOf(text: string): string | number {
  const value = Number(text)
  return text.trim() !== '' && Number.isFinite(value) ? value : text
}

/** Codes of filled and unfilled paths in files. */
const FillMode = { none: 4, norm: 5 } as const
/**
 * Tells only unfilled paths from filled ones. A filled path reads as undefined, which leaves the
 * kind of shading to the `shade` record.
 */
const fillMode: Kind<string> = converted<string, number>(
  byte,
  fill => (fill === 'none' ? FillMode.none : FillMode.norm),
  mode => (mode === FillMode.none ? 'none' : undefined),
)

/** A path as stored. `shade` is a separate record that tells whether the path is painted darker or lighter. */
class CStoredPath extends record({ ...CPathCommandList.rows, shade: string }) {}

const paths = countedRecords(
  converted<CPathCommandList, CStoredPath>(
    attributeBlock(
      CStoredPath,
      { extrusionOk: 0, fill: [1, fillMode], pathH: [2, whole], stroke: 3, pathW: [4, whole] },
      { commands: [0, new CommandList()], shade: [1, oneAttribute(string)] },
    ),
    path => {
      const stored = copyFields(CStoredPath, path)
      // A fill of `darken` is stored as mode 5 plus the shade `darken`. An unfilled path has mode
      // 4 and no shade.
      if (path.fill !== 'none') stored.shade = path.fill
      return stored
    },
    stored => {
      const path = copyFields(CPathCommandList, stored)
      // The shade comes first because it is more precise than the mode; without one, the result is
      // `none` or undefined.
      path.fill = stored.shade ?? stored.fill
      return path
    },
  ),
)

// Outlines

const preset = attributeBlock(Geometry, { preset: 0 }, { adjustments: [0, adjustments] })

/**
 * Adds one field for handles of both kinds, which `Geometry` has in two separate lists.
 */
class CStoredOutline extends record({ ...Geometry.rows, handles: nested(CHandles) }) {}

/**
 * Has no entry for `preset`, so the name of a preset shape isn't stored in this form.
 */
const outline = childRecords(CStoredOutline, {
  adjustments: [0, adjustments],
  guides: [1, guides],
  handles: [2, new HandleList()],
  connectionSites: [3, connectionSites],
  paths: [4, paths],
  rect: [5, textRectangle],
})

const presetChild = 1
const outlineChild = 2

/** An outline, stored as the name of a preset one or with all its guides, handles and paths. */
class GeometryRecord extends Kind<Geometry> {
  write(stream: MemoryStream, geometry: Geometry): void {
    const writer = new DrawingBinaryWriter(stream)
    // The short form has room for the name and adjustments only. A preset with any other field set
    // must be written as a full outline, or that field would be lost.
    if (geometry.preset !== undefined && !hasOwnLists(geometry)) {
      writer.writeChild(presetChild, geometry, () => preset.write(stream, geometry))
      return
    }
    const all = wholeGeometry(geometry)
    const stored = copyFields(CStoredOutline, all)
    const { xyHandles: xy, polarHandles: polar } = all
    if (xy || polar) stored.handles = new CHandles({ xy, polar })
    writer.writeChild(outlineChild, stored, () => outline.write(stream, stored))
  }

  /**
   * Returns undefined if neither record is present. If there are several, the last one counts.
   */
  read(stream: BinaryStreamReader): Geometry | undefined {
    let geometry: Geometry | undefined
    new DrawingBinaryReader(stream).readChildren(type => {
      if (type === presetChild) geometry = preset.read(stream, stream.readUInt32())
      else if (type === outlineChild) geometry = readOutline(stream)
    })
    return geometry
  }
}

/**
 * Checks the fields by whether they are set, so even an empty array counts as a list of its own.
 */
function hasOwnLists(geometry: Readonly<Geometry>): boolean {
  return Geometry.fields.some(({ name, get }) => name !== 'preset' && name !== 'adjustments' && get(geometry))
}

function readOutline(stream: BinaryStreamReader): Geometry {
  const stored = outline.read(stream, stream.readUInt32())
  const geometry = copyFields(Geometry, stored)
  const { xy = [], polar = [] } = stored.handles ?? {}
  // Empty lists stay unset, because `hasOwnLists` would count them.
  if (xy.length > 0) geometry.xyHandles = xy
  if (polar.length > 0) geometry.polarHandles = polar
  // Keeps the first `maxGuides` guides and records the loss on the stream.
  if (geometry.guides && geometry.guides.length > maxGuides) {
    geometry.guides = geometry.guides.slice(0, maxGuides)
    stream.damaged = true
  }
  return geometry
}

export const storedGeometry: Kind<Geometry> = new GeometryRecord()
