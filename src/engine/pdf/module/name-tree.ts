import { PDFArray, PDFName } from '@cantoo/pdf-lib'
import { isDictionary } from './annotation-values'

const deepestLevel = 32

/** Returns the lists of a name tree, which contain names and values alternately. */
export function* nameLists(node: unknown, depth = 0): Generator<PDFArray> {
  if (!isDictionary(node) || depth > deepestLevel) return
  const [list, kids] = [node.lookup(PDFName.of('Names')), node.lookup(PDFName.of('Kids'))]
  if (list instanceof PDFArray) yield list
  for (let index = 0; kids instanceof PDFArray && index < kids.size(); index++) {
    yield* nameLists(kids.lookup(index), depth + 1)
  }
}
