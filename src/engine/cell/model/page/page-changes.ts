/** Changes the print settings of a sheet. Each setting has its own kind of change. */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { fieldsInside, type Field, type FieldRecord } from '../../../common/base/records/records'
import { ZylCH, type ChangeKind } from '../history/change-kinds'
import { fromTo, type UndoDataFromTo } from '../history/undo-data'
import { registerSheetPart } from '../sheet-parts'
import type { Worksheet } from '../worksheet'
import { HeaderFooterRecord } from './header-footer-record'
import { PageMargins, PageOptions } from './page-options'
import { PageSetup } from './page-setup'

/**
 * Links a kind of change in the history to the record field whose old and new values it stores.
 */
interface SettingKind {
  readonly kind: ChangeKind<UndoDataFromTo>
  readonly field: Field
}

/**
 * Looks up the field for each name in `kinds`. The result has the order of `kinds`, which is also
 * the order in which `setSettings` records changes. Fields without a kind are left out.
 */
function settingKinds(
  fields: readonly Field[],
  kinds: Readonly<Record<string, ChangeKind<UndoDataFromTo>>>,
): SettingKind[] {
  return Object.entries(kinds).map(([name, kind]) => {
    const field = fields.find(other => other.name === name)
    // Both lists are built while the module loads, so a misspelt or renamed field fails at once
    // and not at the first change.
    if (!field) throw new Error(`There is no field ${name}`)
    return { kind, field }
  })
}

const { PageLayout, HeaderFooter } = ZylCH
/**
 * The name has to be a field of `PageOptions`, since the result isn't checked at runtime.
 */
const partOf = (name: string): Field => PageOptions.fields.find(field => field.name === name)!

/**
 * `fieldsInside` makes the fields of margins and setup usable on a whole `PageOptions`, like its
 * own fields. Settings that aren't listed, such as `paperSize` or the `header` margin, are not
 * taken over by `setPageOptions`.
 */
export const pageSettings = settingKinds(
  [
    ...PageOptions.fields,
    ...fieldsInside(partOf('pageMargins'), PageMargins),
    ...fieldsInside(partOf('pageSetup'), PageSetup),
  ],
  {
    left: PageLayout.LeftMarginChanged,
    right: PageLayout.RightMarginChanged,
    top: PageLayout.TopMarginChanged,
    bottom: PageLayout.BottomMarginChanged,
    width: PageLayout.PaperWidthChanged,
    height: PageLayout.PaperHeightChanged,
    fitToWidth: PageLayout.FitToWidthChanged,
    fitToHeight: PageLayout.FitToHeightChanged,
    orientation: PageLayout.OrientationChanged,
    scale: PageLayout.ScaleChanged,
    firstPageNumber: PageLayout.FirstPageNumberChanged,
    gridLines: PageLayout.GridLinesPrintedChanged,
    headings: PageLayout.HeadingsPrintedChanged,
    horizontalCentered: PageLayout.CenteredHorizontallyChanged,
    verticalCentered: PageLayout.CenteredVerticallyChanged,
  },
)

export const headerFooterSettings = settingKinds(HeaderFooterRecord.fields, {
  firstHeader: HeaderFooter.FirstHeaderChanged,
  evenHeader: HeaderFooter.EvenHeaderChanged,
  oddHeader: HeaderFooter.OddHeaderChanged,
  firstFooter: HeaderFooter.FirstFooterChanged,
  evenFooter: HeaderFooter.EvenFooterChanged,
  oddFooter: HeaderFooter.OddFooterChanged,
  alignWithMargins: HeaderFooter.AlignWithMarginsChanged,
  scaleWithDoc: HeaderFooter.ScaleWithDocChanged,
  differentFirst: HeaderFooter.DifferentFirstChanged,
  differentOddEven: HeaderFooter.DifferentOddEvenChanged,
})

/** Applies the print settings that the user can change. All others stay as they are. */
export function setPageOptions(sheet: Worksheet, options: Readonly<PageOptions>): void {
  setSettings(sheet, pageSettings, sheet.pageOptions, options, applyPageSetting)
}

/** Changes headers and footers. Fields that are undefined in `changes` stay as they are. */
export function setHeaderFooter(sheet: Worksheet, changes: Readonly<HeaderFooterRecord>): void {
  // Merging into a copy leaves the record of the sheet as it was, so `setSettings` can still
  // compare old and new values.
  const next = sheet.headerFooter.copy().merge(changes)
  setSettings(sheet, headerFooterSettings, sheet.headerFooter, next, applyHeaderFooterSetting)
}

/**
 * Records and applies the settings that differ between `from` and `to`, all in one action. If the
 * left margin goes from 17.78 to 20 and the scale from 100 to 90, the action gets two changes and
 * `apply` runs twice.
 */
function setSettings(
  sheet: Worksheet,
  settings: readonly SettingKind[],
  from: FieldRecord,
  to: FieldRecord,
  apply: (sheet: Worksheet, field: Field, value: unknown) => void,
): void {
  const { history } = sheet.workbook
  history.runAction(ActionDescription.Unnamed, () => {
    for (const { kind, field } of settings) {
      // `apply` puts a new record on the sheet for each setting, but `from` is still the record
      // from before the action, so the old values stay correct throughout the loop.
      const [before, after] = [field.get(from), field.get(to)]
      // Identity is enough here, because the listed fields hold numbers, strings and booleans and
      // no nested records.
      if (before === after) continue
      history.addChange(kind, sheet.id, undefined, fromTo(before, after))
      apply(sheet, field, after)
    }
  })
}

/**
 * Replaces the options with a changed copy instead of editing them, because other sheets may hold
 * the same record: see `registerSheetPart` below. The event is triggered once per setting, so
 * several times if an action changes several.
 */
export function applyPageSetting(sheet: Worksheet, field: Field, value: unknown): void {
  const next = sheet.pageOptions.copy()
  field.set(next, value)
  sheet.pageOptions = next.share()
  sheet.workbook.eventBus.trigger('onChangePageSetupProps', sheet.id)
}

/** Sets whether the sheet is scaled down to the number of pages in its page setup. */
export function setFitToPage(sheet: Worksheet, isFitted: boolean): void {
  const before = sheet.properties.pageSetUpPr.fitToPage
  // An undefined value counts as false, so switching off a setting that was never set adds nothing
  // to the history.
  if ((before ?? false) === isFitted) return
  const { history } = sheet.workbook
  history.runAction(ActionDescription.Unnamed, () => {
    // The old value is stored as it was, possibly undefined, and not as false.
    history.addChange(PageLayout.FitToPageChanged, sheet.id, undefined, fromTo(before, isFitted))
    applyFitToPage(sheet, isFitted)
  })
}

/**
 * Accepts undefined as well, which is a possible old value in the recorded change.
 */
export function applyFitToPage(sheet: Worksheet, isFitted: boolean | undefined): void {
  const properties = sheet.properties.copy()
  // The nested record is copied too, so that the properties the sheet had before keep their value.
  properties.pageSetUpPr = Object.assign(properties.pageSetUpPr.copy(), { fitToPage: isFitted })
  sheet.properties = properties
  sheet.workbook.eventBus.trigger('onChangePageSetupProps', sheet.id)
}

/**
 * Works like `applyPageSetting`, but on the header and footer record and without triggering an
 * event.
 */
export function applyHeaderFooterSetting(sheet: Worksheet, field: Field, value: unknown): void {
  const next = sheet.headerFooter.copy()
  field.set(next, value)
  sheet.headerFooter = next.share()
}

// A copied sheet gets the same two records, not copies of them. This works as long as changes put
// a new record on the sheet, as the functions above do. Editing a record in place would change
// both sheets.
registerSheetPart({
  copy({ pageOptions, headerFooter }, target) {
    Object.assign(target, { pageOptions, headerFooter })
  },
})
