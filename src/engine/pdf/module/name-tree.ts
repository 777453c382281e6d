/*
 * Walks a name tree depth first and yields its pairs lazily, a node's own before those of its
 * kids.
 */
import { PDFArray, PDFName, type PDFObject } from '@cantoo/pdf-lib'
import { isDictionary } from './annotation-values'

const deepestLevel = 32

/** Returns the entries of a name tree. Their names and values can be references. */
export function* namedEntries(node: unknown, depth = 0): Generator<readonly [name: PDFObject, value: PDFObject]> {
  // Without the depth limit, kids that refer back to a node above them would recurse endlessly.
  if (!isDictionary(node) || depth > deepestLevel) return
  const [list, kids] = [node.lookup(PDFName.of('Names')), node.lookup(PDFName.of('Kids'))]
  // A last name without a value is dropped: five entries give two pairs.
  for (let index = 0; list instanceof PDFArray && index + 1 < list.size(); index += 2) {
    yield [list.get(index), list.get(index + 1)]
  }
  for (let index = 0; kids instanceof PDFArray && index < kids.size(); index++) {
    yield* namedEntries(kids.lookup(index), depth + 1)
  }
}
