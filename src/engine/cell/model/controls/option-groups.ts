import { anchorOf, SheetDrawings } from '../drawings/sheet-drawings'
import type { Range } from '../range/range'
import { isFormControl } from './control-fields'
import { ControlType } from './control-props'
import type { CFormControlShape } from './control-shape'

type Options = readonly CFormControlShape[]

interface KnownGroups {
  readonly version: number
  readonly groups: ReadonlyMap<CFormControlShape, Options>
}

const known = new WeakMap<SheetDrawings, KnownGroups>()

/**
 * Returns the options of which only one can be chosen, from back to front. Their centres lie in the same smallest group
 * box, or all of them outside any group box.
 */
export function optionsBeside(option: CFormControlShape): Options {
  const { parent } = option
  if (!(parent instanceof SheetDrawings)) return [option]
  const { anchorsVersion: version } = parent
  let found = known.get(parent)
  if (found?.version !== version) known.set(parent, (found = { version, groups: findGroups(parent) }))
  return found.groups.get(option) ?? [option]
}

/** Returns the linked cell of a group of options. Often only the first option has a reference to it. */
export function linkOfOptions(options: Options): Range | undefined {
  for (const { cells } of options) {
    const link = cells.find('fmlaLink')
    if (link) return link
  }
  return undefined
}

function findGroups({ list }: SheetDrawings): ReadonlyMap<CFormControlShape, Options> {
  const controls = list.filter(isFormControl)
  const ofType = (type: ControlType) => controls.filter(({ formProps }) => formProps.objectType === type)
  const boxes = ofType(ControlType.GroupBox)
    .map(box => anchorOf(box).boundsFromCells())
    .sort((one, other) => one.width * one.height - other.width * other.height)
  const byBox = new Map<object | undefined, CFormControlShape[]>()
  for (const option of ofType(ControlType.Option)) {
    const { x, y, width, height } = anchorOf(option).boundsFromCells()
    const [middleX, middleY] = [x + width / 2, y + height / 2]
    const box = boxes.find(
      each =>
        middleX >= each.x && middleY >= each.y && middleX <= each.x + each.width && middleY <= each.y + each.height,
    )
    const options = byBox.get(box)
    if (options) options.push(option)
    else byBox.set(box, [option])
  }
  return new Map([...byBox.values()].flatMap(options => options.map(option => [option, options] as const)))
}
