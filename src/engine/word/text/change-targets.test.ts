/*
 * Tries a range of change type numbers on one object of each listed class and gathers the names of
 * the classes that accept each number. The test passes only if these names, without repeats, are
 * exactly those of the listed classes.
 */
import { expect, test } from 'vitest'
import type { HistoryTarget } from '../../common/base/history/change'
import { createChange } from '../../common/base/history/zyl-dfh'
import { createDefaultTheme } from '../../common/drawing/format/default-theme'
import { CDocCoreProps } from '../../common/drawing/format/document-properties'
import { CHyperlinkContainer } from './containers/hyperlink-container'
import { CParagraphDrawing } from './floating/paragraph-drawing'
import { CParagraphBookmark } from './marks/bookmark-mark'
import { CParagraphCommentMark } from './marks/comment-mark'
import { CListDefinition } from './numbering/list-definition'
import { CListInstance } from './numbering/list-instance'
import { CNumberingTable } from './numbering/numbering-table'
import { CParagraph } from './paragraph/paragraph'
import './registrations'
import { CTextRun } from './run/text-run'
import { CStyleCollection } from './styles/style-collection'
import { WordStyle } from './styles/word-style'

/**
 * Each class is listed once, because the set of names compared with this list holds no duplicates.
 */
const objects: readonly HistoryTarget[] = [
  new CParagraph(),
  new CTextRun(),
  new CHyperlinkContainer(),
  new CParagraphBookmark({ bookmarkId: '', name: '', isStart: true }),
  new CParagraphCommentMark({ commentId: '', isStart: true }),
  new CParagraphDrawing(),
  new WordStyle(),
  new CStyleCollection(),
  new CNumberingTable(),
  new CListDefinition(),
  new CListInstance(),
  createDefaultTheme(),
  new CDocCoreProps(),
]

/**
 * An undefined result and an error both count as a type that doesn't apply to the object.
 */
function canChange(type: number, object: HistoryTarget): boolean {
  try {
    return createChange(type, object) !== undefined
  } catch {
    return false
  }
}

test('each type of change from another user applies to objects of only one class', () => {
  const targets = new Set<string>()
  for (let type = 1000; type < 6000; type++) {
    // The last hundred numbers of each thousand belong to test models.
    if (type % 1000 >= 900) continue
    const classes = objects.filter(object => canChange(type, object)).map(object => object.constructor.name)
    // A number accepted by two classes adds a joined name such as `CParagraph and CTextRun`, which
    // equals no single class name.
    if (classes.length > 0) targets.add(classes.join(' and '))
  }
  // This also fails if a class accepts none of the numbers, as its name is then missing.
  expect([...targets].toSorted()).toEqual(objects.map(object => object.constructor.name).toSorted())
})
