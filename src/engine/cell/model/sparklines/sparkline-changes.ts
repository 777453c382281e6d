/** Adding, changing and removing groups of sparklines, and adjusting them when cells move. */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { objectRegistry } from '../../../common/base/object-registry'
import { hasSameItems } from '../../../common/base/same-items'
import { CellRectangle, type CellOffset, packCell } from '../cell-rectangle'
import { ZylCH } from '../history/change-kinds'
import { changeList, ListChangeData } from '../history/list-change'
import { registerSheetPart } from '../sheet-parts'
import { transferOffset } from '../structure/copied-cells'
import { registerStructureFollower, type BlockTransfer } from '../structure/structure-followers'
import type { Worksheet } from '../worksheet'
import { Sparkline, SparklineGroup } from './sparkline-group'
import { readSparklineData, sparklineDataText, type SparklineData } from './sparkline-ranges'

type Group = Readonly<SparklineGroup>

/** Adds a group and returns it as stored. A group without an id gets one. */
export function addSparklineGroup(sheet: Worksheet, group: Group): Group {
  const added = group.id === undefined ? Object.assign(group.copy(), { id: objectRegistry.newId() }) : group
  changeGroup(sheet, undefined, added)
  return added
}

/** Replaces a group, or removes it if `to` is undefined. The id stays the same. */
export function replaceSparklineGroup(sheet: Worksheet, from: Group, to: Group | undefined): void {
  changeGroup(sheet, from, to && Object.assign(to.copy(), { id: from.id }))
}

function changeGroup(sheet: Worksheet, from: Group | undefined, to: Group | undefined): void {
  const { history } = sheet.workbook
  const index = from ? sheet.sparklineGroups.findIndex(({ id }) => id === from.id) : sheet.sparklineGroups.length
  if (index < 0) return
  history.runAction(ActionDescription.Unnamed, () => {
    const change = new ListChangeData<Group>({ index, from, to: to?.share() })
    applySparklineChange(sheet, change)
    history.addChange(ZylCH.Sparkline.GroupChanged, sheet.id, undefined, change)
  })
}

export function applySparklineChange(sheet: Worksheet, change: ListChangeData<Group>): void {
  sheet.sparklineGroups = changeList(sheet.sparklineGroups, change, (one, other) => one.id === other.id)
}

type FollowData = (data: SparklineData) => SparklineData | undefined
type FollowLocation = (cell: CellRectangle) => CellRectangle | undefined

const staysThere: FollowLocation = cell => cell

/**
 * Whether the data are on the sheet with this name. Upper and lower case make no difference, because files can write
 * the name differently.
 */
const isOnSheet = ({ sheetName }: Pick<SparklineData, 'sheetName'>, name: string): boolean =>
  sheetName.toUpperCase() === name.toUpperCase()

function followText(text: string | undefined, follow: FollowData): string | undefined {
  const data = readSparklineData(text)
  const followed = data && follow(data)
  return followed === data ? text : followed && sparklineDataText(followed)
}

/**
 * Returns the adjusted group, or the same one if nothing changes. Sparklines whose cell was deleted are removed.
 * Returns undefined if no sparkline is left.
 */
function followGroup(group: Group, followData: FollowData, followLocation: FollowLocation): Group | undefined {
  const { sparklines = [] } = group
  const followed = sparklines.flatMap((sparkline): readonly Readonly<Sparkline>[] => {
    const location = sparkline.location && followLocation(sparkline.location)
    if (sparkline.location && !location) return []
    const formula = followText(sparkline.formula, followData)
    if (location === sparkline.location && formula === sparkline.formula) return [sparkline]
    return [new Sparkline({ formula, location })]
  })
  const dateRange = followText(group.dateRange, followData)
  const isSame = hasSameItems(followed, sparklines)
  if (isSame && dateRange === group.dateRange) return group
  return followed.length > 0 ? Object.assign(group.copy(), { sparklines: followed, dateRange }) : undefined
}

function followAll(sheet: Worksheet, followData: FollowData, followLocation: FollowLocation): void {
  for (const group of sheet.sparklineGroups) {
    const followed = followGroup(group, followData, followLocation)
    if (followed !== group) changeGroup(sheet, group, followed)
  }
}

/**
 * Adjusts the sparklines of all sheets after an insertion or deletion of cells. If all numbers of a sparkline are
 * deleted, it stays and is empty.
 */
function shiftSparklines(sheet: Worksheet, block: CellRectangle, offset: CellOffset): void {
  const followData: FollowData = data => {
    const range = isOnSheet(data, sheet.name) ? data.range.shift(block, offset) : data.range
    return range === data.range ? data : range && { ...data, range }
  }
  for (const other of sheet.workbook.sheets) {
    followAll(other, followData, other === sheet ? cell => cell.shift(block, offset) : staysThere)
  }
}

const translated = ({ c1, r1, c2, r2, absolute }: CellRectangle, { rows, columns }: CellOffset): CellRectangle =>
  new CellRectangle(c1 + columns, r1 + rows, c2 + columns, r2 + rows, absolute)

/**
 * Moves the sparklines in the source and removes those in the target. Sparklines on all sheets follow their numbers if
 * all of these are moved.
 */
function moveSparklines(transfer: BlockTransfer): void {
  const { sheet, source, targetSheet, target } = transfer
  const offset = transferOffset(transfer)
  const move = (range: CellRectangle): CellRectangle => translated(range, offset)
  const followData: FollowData = data => {
    if (!isOnSheet(data, sheet.name) || !source.contains(data.range)) return data
    return { sheetName: targetSheet.name, range: move(data.range) }
  }
  const isSame = sheet === targetSheet
  const arriving = isSame
    ? []
    : sheet.sparklineGroups.flatMap(group => {
        const moved = followGroup(group, followData, cell => (source.contains(cell) ? move(cell) : undefined))
        return moved ? Object.assign(moved.copy(), { id: undefined }) : []
      })
  for (const other of sheet.workbook.sheets) {
    followAll(other, followData, cell => {
      if (other === sheet && source.contains(cell)) return isSame ? move(cell) : undefined
      return other === targetSheet && target.contains(cell) ? undefined : cell
    })
  }
  for (const group of arriving) addSparklineGroup(targetSheet, group)
}

/**
 * Copies the sparklines in the source. Like a formula, a copy reads the cells at the same distance, but on another
 * sheet it goes on showing the original numbers unless these are copied too. On the same sheet, the copy joins its
 * group.
 */
function copySparklines(transfer: BlockTransfer): void {
  const { sheet, source, targetSheet, copiesAppearanceOnly } = transfer
  if (copiesAppearanceOnly) return
  const offset = transferOffset(transfer)
  // The copied sheet can be a payload of the target sheet.
  const staysOnSheet = isOnSheet({ sheetName: sheet.name }, targetSheet.name)
  const followData: FollowData = data => {
    const isCopied = isOnSheet(data, sheet.name) && source.contains(data.range)
    if (!isCopied && !staysOnSheet) return data
    const range = data.range.move(offset)
    return range && { sheetName: isCopied ? targetSheet.name : data.sheetName, range }
  }
  const copies = sheet.sparklineGroups.flatMap(group => {
    const copy = followGroup(group, followData, cell => (source.contains(cell) ? translated(cell, offset) : undefined))
    return copy ? [{ group, copy }] : []
  })
  const cells = copies.flatMap(({ copy }) => copy.sparklines?.flatMap(({ location }) => location ?? []) ?? [])
  const copiedCells = new Set(cells.map(({ r1, c1 }) => packCell(r1, c1)))
  followAll(
    targetSheet,
    data => data,
    cell => (copiedCells.has(packCell(cell.r1, cell.c1)) ? undefined : cell),
  )
  for (const { group, copy } of copies) {
    const joined = sheet === targetSheet ? sheet.sparklineGroups.find(({ id }) => id === group.id) : undefined
    const sparklines = [...(joined?.sparklines ?? []), ...(copy.sparklines ?? [])]
    if (joined) changeGroup(sheet, joined, Object.assign(joined.copy(), { sparklines }))
    else addSparklineGroup(targetSheet, Object.assign(copy.copy(), { id: undefined }))
  }
}

registerStructureFollower({
  hasRecords: true,
  shift: shiftSparklines,
  move: moveSparklines,
  copy: copySparklines,
})

const renameData =
  (from: string, to: string): FollowData =>
  data =>
    isOnSheet(data, from) ? { ...data, sheetName: to } : data

registerSheetPart({
  copy(source, target) {
    const rename = renameData(source.name, target.name)
    target.sparklineGroups = source.sparklineGroups.map(group => {
      const copy = (followGroup(group, rename, staysThere) ?? group).copy()
      return Object.assign(copy, { id: `${target.id}/${group.id}` }).share()
    })
  },
  renamed({ workbook, name }, oldName) {
    const rename = renameData(oldName, name)
    for (const sheet of workbook.sheets) {
      sheet.sparklineGroups = sheet.sparklineGroups.map(group => followGroup(group, rename, staysThere) ?? group)
    }
  },
})
