/**
 * Pictures in the headers and footers of a sheet. Each section can have one, at the position of the picture code in its
 * text.
 */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { double, record, string } from '../../../common/base/records/records'
import { ZylCH } from '../history/change-kinds'
import { registerDataRecords } from '../history/data-classes'
import { changeList, ListChangeData } from '../history/list-change'
import { registerSheetPart } from '../sheet-parts'
import type { Worksheet } from '../worksheet'

export class HeaderFooterPicture extends record({
  /** Header or footer text and the section in it, such as "oddHeader left". */
  section: string,
  /** Id of the image. */
  image: string,
  /** Width in mm. */
  width: double,
  /** Height in mm. */
  height: double,
}) {}

registerDataRecords(97, HeaderFooterPicture)

type Picture = Readonly<HeaderFooterPicture>

export function findHeaderFooterPicture({ headerFooterPictures }: Worksheet, section: string): Picture | undefined {
  return headerFooterPictures.find(picture => picture.section === section)
}

/** Sets or removes the picture of a section. */
export function setHeaderFooterPicture(sheet: Worksheet, section: string, to: Picture | undefined): void {
  const from = findHeaderFooterPicture(sheet, section)
  if (from === to || (from && to?.isEqual(from))) return
  const { history } = sheet.workbook
  history.runAction(ActionDescription.Unnamed, () => {
    const change = new ListChangeData<Picture>({ from, to: to?.copy().share() })
    history.addChange(ZylCH.HeaderFooter.PictureChanged, sheet.id, undefined, change)
    applyHeaderFooterPicture(sheet, change)
  })
}

export function applyHeaderFooterPicture(sheet: Worksheet, change: ListChangeData<Picture>): void {
  sheet.headerFooterPictures = changeList(
    sheet.headerFooterPictures,
    change,
    (one, other) => one.section === other.section,
  )
}

registerSheetPart({
  copy({ headerFooterPictures }, target) {
    Object.assign(target, { headerFooterPictures })
  },
})
