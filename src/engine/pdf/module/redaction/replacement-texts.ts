/**
 * Replacement texts ("ActualText") say what letters stand for if their font doesn't, as with ligatures and some Chinese
 * characters. While a page is redacted they have another name, so that the letters are read as they are drawn.
 */
import type { Box } from './mark-boxes'
import { type ModulePage, PageObject } from './module-page'
import { lettersOf } from './page-letters'
import { coveredLetters } from './redact-letters'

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

/** Length of the replacement text in a mark, in bytes. */
const lengthOf = ({ module, heap }: ModulePage, mark: number): number =>
  heap.using(4, neededAt => {
    module.FPDFPageObjMark_GetParamBlobValue(mark, preparedName, 0, 0, neededAt)
    return heap.ints(neededAt, 1)[0] ?? 0
  })

/** Length of the longest replacement text for a single letter with all its accents and vowels, in bytes. */
const longestLetter = 20

/**
 * Removes the replacement texts of everything under the marks. `boxes` cover the same areas as `quads`. Returns texts
 * that belong to a covered letter and must disappear too, because a letter can consist of several signs: the vowels of
 * Hindi and Thai are beside their consonants. `hidden` are texts that pictures cover.
 */
export function forgetReplacements(
  page: ModulePage,
  quads: readonly (readonly number[])[],
  boxes: readonly Box[],
  hidden: ReadonlySet<number>,
): ReadonlySet<number> {
  const { module } = page
  const replaced = new Map(
    page.objects.flatMap(object => {
      const marks = replacementsOf(page, object)
      return marks.length > 0 ? [[object, marks] as const] : []
    }),
  )
  const parts = new Set<number>()
  if (replaced.size === 0) return parts
  const covered = new Set(Array.from(coveredLetters(lettersOf(page, hidden), quads), ({ object }) => object))
  const isText = (object: number): boolean => page.isOf(PageObject.Text, object)
  const isLost = (object: number): boolean => (isText(object) ? covered.has(object) : page.isUnder(boxes, object))
  const lost = new Set([...replaced].flatMap(([object, marks]) => (isLost(object) ? marks : [])))
  const letters = new Set([...lost].filter(mark => lengthOf(page, mark) <= longestLetter))
  for (const [object, marks] of replaced) {
    if (isText(object) && marks.some(mark => letters.has(mark))) parts.add(object)
    for (const mark of marks) if (lost.has(mark)) module.FPDFPageObjMark_RemoveParam(object, mark, preparedName)
  }
  return parts
}

/** Gives the remaining replacement texts their usual name. */
export function restoreReplacements(page: ModulePage): void {
  const { module, heap, file } = page
  for (const object of page.objects) {
    for (const mark of replacementsOf(page, object)) {
      const length = lengthOf(page, mark)
      heap.using(length + 4, at => {
        module.FPDFPageObjMark_GetParamBlobValue(mark, preparedName, at, length, at + length)
        module.FPDFPageObjMark_SetBlobParam(file, object, mark, usualName, at, length)
      })
      module.FPDFPageObjMark_RemoveParam(object, mark, preparedName)
    }
  }
}
