/*
 * Converts outlines of shapes to JSON and back, with their guides, adjustments, handles,
 * connection sites, paths and rectangle. Handles and adjustments are excluded from the general
 * object format and converted separately, because JSON groups both kinds of handles in one object
 * and splits the adjustments over two. Path commands hold their values by position in the model,
 * but by name in JSON. Reading cuts the guides, adjustments and path commands to fixed limits.
 */
import { enumeration, list, type Kind, type PlainObject } from '../base/records/records'
import { substitutes } from '../binary/drawing/geometry-records'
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
} from '../drawing/geometry/geometry'
import {
  CPathCommandList,
  maxPathCommands,
  pathCommandForms,
  PathCommandId,
  type PathCommand,
  type PathValue,
} from '../drawing/geometry/path-commands'
import { isObject, jsonObject, jsonValue, asList, textOrNumber } from './json-forms'
import { operations } from './operations'

// JSON contains strings for the names of guides, and numbers for other values.

const pos = jsonObject(CGuidePoint, { x: textOrNumber, y: textOrNumber })

/**
 * The references keep the kind of their field, while the limits of the handle can be names of
 * guides or numbers.
 */
const xyHandle = jsonObject(CHandleXY, {
  pos,
  gdRefX: 'gdRefX',
  gdRefY: 'gdRefY',
  maxX: textOrNumber,
  maxY: textOrNumber,
  minX: textOrNumber,
  minY: textOrNumber,
})

const polarHandle = jsonObject(CHandlePolar, {
  pos,
  gdRefAng: 'gdRefAng',
  gdRefR: 'gdRefR',
  maxAng: textOrNumber,
  maxR: textOrNumber,
  minAng: textOrNumber,
  minR: textOrNumber,
})

const formula = enumeration(GuideFormula)

const guide = jsonObject(CGuide, {
  fmla: formula,
  x: textOrNumber,
  y: textOrNumber,
  z: textOrNumber,
  name: 'name',
})

// Paths

/** Commands whose coordinates are in an object of their own. */
const pointCommands: ReadonlySet<number> = new Set([
  PathCommandId.moveTo,
  PathCommandId.lnTo,
  PathCommandId.quadBezTo,
  PathCommandId.cubicBezTo,
])

function writeCommand({ id, values }: PathCommand): PlainObject {
  // An id with a substitute is written as that other command. A command without a form becomes an
  // empty object, which reading skips because it has no id.
  const form = pathCommandForms[substitutes.get(id) ?? id]
  if (!form) return {}
  // Values get their names by position, and a missing one is written as 0. A moveTo with the
  // values 0 and "vc" gets a pt with x 0 and y "vc".
  const named = Object.fromEntries(form.values.map((name, i) => [name, numberOrText(values[i])]))
  return { id: form.jsonName, ...(pointCommands.has(form.id) ? { pt: named } : named) }
}

function numberOrText(value: PathValue = 0): PathValue {
  // The trim test is needed because Number('') is 0, which would turn blank text into a
  // coordinate. Unlike textOrNumber, this converts "07" to 7. Text such as "1e999" stays as it is,
  // since its number isn't finite.
  return typeof value === 'string' && value.trim() !== '' && Number.isFinite(Number(value)) ? Number(value) : value
}

function readCommand(plain: unknown): PathCommand | undefined {
  if (!isObject(plain)) return undefined
  // Forms without a JSON name must not match, or an object without an id would be read as the
  // first of them.
  const form = pathCommandForms.find(({ jsonName }) => jsonName !== undefined && jsonName === plain.id)
  const named = form && pointCommands.has(form.id) ? plain.pt : plain
  const valueOf = (name: string): PathValue => {
    // If the object with the points is missing, each coordinate becomes 0 and the command itself
    // is kept.
    const text = isObject(named) ? textOrNumber.fromPlain(named[name]) : undefined
    return numberOrText(text)
  }
  return form && { id: form.id, values: form.values.map(valueOf) }
}

/**
 * The list is cut before its items are read, so unreadable commands count towards the limit
 * although they are dropped afterwards.
 */
const commands: Kind<readonly PathCommand[]> = jsonValue<readonly PathCommand[]>(
  pathCommands => pathCommands.map(writeCommand),
  plain =>
    asList(plain)
      .slice(0, maxPathCommands)
      .flatMap(command => readCommand(command) ?? []),
)

const path = jsonObject(CPathCommandList, {
  commands,
  extrusionOk: 'extrusionOk',
  fill: 'fill',
  pathH: 'h',
  stroke: 'stroke',
  pathW: 'w',
})

// Outlines

const lists = jsonObject(Geometry, {
  adjustments: false,
  xyHandles: false,
  polarHandles: false,
  connectionSites: ['cnxLst', list(jsonObject(CConnectionSite, { pos, ang: textOrNumber }))],
  guides: ['gdLst', list(guide)],
  paths: ['pathLst', list(path)],
  rect: jsonObject(CGuideRect, { l: textOrNumber, t: textOrNumber, r: textOrNumber, b: textOrNumber }),
  preset: 'preset',
})

/** JSON format of an outline. For a preset outline, only its name and the differences are written. */
export const custGeom: Kind<Geometry> = jsonValue<Geometry>(
  geometry => {
    const { polarHandles = [], xyHandles = [], adjustments = [] } = geometry
    // avLst names all adjustments and tells whether they have a value, while adjLst holds only the
    // values. With "adj" at 25000 and "other" unset, avLst gets adj true and other false, and
    // adjLst gets adj 25000 alone.
    const adjusted = adjustments.filter(({ value }) => value !== undefined)
    return {
      ahLst: {
        ahPolar: polarHandles.map(handle => polarHandle.toPlain(handle)),
        ahXY: xyHandles.map(handle => xyHandle.toPlain(handle)),
      },
      avLst: Object.fromEntries(adjustments.map(({ name = '', value }) => [name, value !== undefined])),
      adjLst: Object.fromEntries(adjusted.map(({ name = '', value = '' }) => [name, textOrNumber.toPlain(value)])),
      ...lists.toPlain(geometry),
    }
  },
  plain => {
    const geometry = lists.fromPlain(plain)
    if (!geometry || !isObject(plain)) return undefined
    // If ahLst isn't an object, both names are undefined and the outline gets no handles of its
    // own.
    const { ahPolar, ahXY } = isObject(plain.ahLst) ? plain.ahLst : {}
    geometry.guides = geometry.guides?.slice(0, maxGuides)
    geometry.adjustments = filled(readAdjustments(plain).slice(0, maxGuides))
    geometry.polarHandles = filled(list(polarHandle).fromPlain(ahPolar))
    geometry.xyHandles = filled(list(xyHandle).fromPlain(ahXY))
    return geometry
  },
)

/** Returns the list, or undefined if it is empty, so that the list of the preset outline is used. */
function filled<Item>(items: readonly Item[] | undefined): readonly Item[] | undefined {
  return items && items.length > 0 ? items : undefined
}

/**
 * Merges both lists by name. The names in avLst come first and without a value, whatever is
 * written next to them; adjLst then sets values or appends further names. A name keeps its place
 * when its value is set, since a Map preserves the order of insertion. This order decides which
 * adjustments the caller's limit cuts off.
 */
function readAdjustments({ avLst, adjLst }: Readonly<PlainObject>): readonly CAdjustment[] {
  const values = new Map<string, string | undefined>()
  if (isObject(avLst)) for (const name of Object.keys(avLst)) values.set(name, undefined)
  if (isObject(adjLst)) {
    for (const [name, value] of Object.entries(adjLst)) values.set(name, textOrNumber.fromPlain(value))
  }
  return Array.from(values, ([name, value]) => new CAdjustment({ name, value }))
}

export const [writeGeometry, readGeometry] = operations(custGeom)
/**
 * Paths and formulas can also be converted on their own, outside an outline.
 */
export const [writeGeomPath, readGeomPath] = operations(path)
export const [writeGuideFormula, readGuideFormula] = operations(formula)
