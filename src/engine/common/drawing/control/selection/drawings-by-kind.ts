import type { DrawingKind, GraphicObjectBase } from '../../objects/graphic-object-base'
import { CShapeGroup } from '../../objects/shape/shape-group'

const lists = [
  'shapes',
  'images',
  'groups',
  'charts',
  'tableFrames',
  'embeddedObjects',
  'slicers',
  'smartArts',
] as const
type ListName = (typeof lists)[number]

export type DrawingsByKind = Readonly<Record<ListName, readonly GraphicObjectBase[]>>

const listOfKind: Readonly<Partial<Record<DrawingKind, ListName>>> = {
  shape: 'shapes',
  connector: 'shapes',
  control: 'shapes',
  picture: 'images',
  group: 'groups',
  chart: 'charts',
  tableFrame: 'tableFrames',
  embeddedObject: 'embeddedObjects',
  slicer: 'slicers',
  smartArt: 'smartArts',
}

/** Lists that can include members of groups. Other members, such as nested groups, are not listed. */
const inner: ReadonlySet<ListName | undefined> = new Set([
  ...(['shapes', 'images', 'charts', 'tableFrames', 'embeddedObjects'] as const),
])

/** Sorts drawings into a list for each kind. With `looksInside`, the members of groups are listed too. */
export function sortDrawingsByKind(
  drawings: readonly GraphicObjectBase[],
  { looksInside = false } = {},
): DrawingsByKind {
  const members = looksInside
    ? drawings.flatMap(drawing =>
        drawing.kind === 'group' && drawing instanceof CShapeGroup ? drawing.allDrawings : [],
      )
    : []
  const all = [...drawings, ...members.filter(({ kind }) => inner.has(listOfKind[kind]))]
  const of = (list: ListName) => all.filter(({ kind }) => listOfKind[kind] === list)
  return {
    shapes: of('shapes'),
    images: of('images'),
    groups: of('groups'),
    charts: of('charts'),
    tableFrames: of('tableFrames'),
    embeddedObjects: of('embeddedObjects'),
    slicers: of('slicers'),
    smartArts: of('smartArts'),
  }
}
