/**
 * Replacement texts ("ActualText") say what letters stand for if their font doesn't, as with ligatures and some Chinese
 * characters. While a page is redacted they have another name, so that the letters are read as they are drawn.
 */
import type { Box } from './mark-boxes'
import { type ModulePage, PageObject } from './module-page'
import { lettersOf } from './page-letters'
import { isCovered } from './redact-letters'

const usualName = 'ActualText'
/** Name of replacement texts in pages that `preparePage` has written. */
export const preparedName = 'RedactText'

/** Returns the marks of an object that contain a replacement text. Objects with the same text share their mark. */
function replacementsOf({ module }: ModulePage, object: number): readonly number[] {
  const marks = Array.from({ length: module.FPDFPageObj_CountMarks(object) }, (_, index) =>
    module.FPDFPageObj_GetMark(object, index),
  )
  return marks.filter(mark => module.FPDFPageObjMark_GetParamValueType(mark, preparedName) > 0)
}

/** Removes the replacement texts of everything under the marks. `boxes` cover the same areas as `quads`. */
export function forgetReplacements(
  page: ModulePage,
  quads: readonly (readonly number[])[],
  boxes: readonly Box[],
): void {
  const replaced = page.objects.filter(object => replacementsOf(page, object).length > 0)
  if (replaced.length === 0) return
  const covered = new Set(lettersOf(page).flatMap(letter => (isCovered(letter, quads) ? letter.object : [])))
  for (const object of replaced) {
    const isHidden = page.isOf(PageObject.Text, object) ? covered.has(object) : page.isUnder(boxes, object)
    if (!isHidden) continue
    for (const mark of replacementsOf(page, object)) {
      page.module.FPDFPageObjMark_RemoveParam(object, mark, preparedName)
    }
  }
}

/** Gives the remaining replacement texts their usual name. */
export function restoreReplacements(page: ModulePage): void {
  const { module, heap, file } = page
  for (const object of page.objects) {
    for (const mark of replacementsOf(page, object)) {
      const length = heap.using(4, neededAt => {
        module.FPDFPageObjMark_GetParamBlobValue(mark, preparedName, 0, 0, neededAt)
        return heap.ints(neededAt, 1)[0] ?? 0
      })
      heap.using(length + 4, at => {
        module.FPDFPageObjMark_GetParamBlobValue(mark, preparedName, at, length, at + length)
        module.FPDFPageObjMark_SetBlobParam(file, object, mark, usualName, at, length)
      })
      module.FPDFPageObjMark_RemoveParam(object, mark, preparedName)
    }
  }
}
