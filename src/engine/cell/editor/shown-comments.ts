/** The comments of a workbook as the screens know them. */
import { zyl_CCommentData } from '../../common/editor/comments/comment-data'
import { CommentReporter } from '../../common/editor/comments/comment-reporter'
import { canSeeComment, commentOfCell } from '../model/comments/comment-changes'
import type { CommentData } from '../model/comments/comment-data'
import type { Workbook } from '../model/workbook'
import type { Worksheet } from '../model/worksheet'
import type { SpreadsheetEditor } from './spreadsheet-editor'

type Comment = Readonly<CommentData>

/** Where a comment stands is no matter of the screens. */
const shownFields = ['text', 'userId', 'userName', 'time', 'utcTime', 'quoteText', 'solved', 'replies'] as const

export interface PlacedComment {
  readonly sheet: Worksheet
  readonly comment: Comment
}

/**
 * Begins with the group in which the screens list the comment: "doc" for the whole workbook, or that of its sheet. The last "_" parts
 * the two.
 */
export function screenIdOf({ id: sheetId }: Worksheet, { id = '', document }: Comment): string {
  return `${document ? 'doc' : `sheet${sheetId}`}_${id.replaceAll('_', '-')}`
}

export function findPlacedComment({ sheets }: Workbook, screenId: string): PlacedComment | undefined {
  for (const sheet of sheets) {
    const comment = sheet.comments.find(each => screenIdOf(sheet, each) === screenId)
    if (comment) return { sheet, comment }
  }
  return undefined
}

export function createCommentReporter(editor: SpreadsheetEditor): CommentReporter<Comment> {
  return new CommentReporter<Comment>(editor, {
    getState: () => editor.workbook.sheets.map(({ comments }) => comments),
    getComments: () =>
      editor.workbook.sheets.flatMap(sheet =>
        sheet.comments.map(comment => [screenIdOf(sheet, comment), comment] as const),
      ),
    describe: (comment, id) => new zyl_CCommentData(comment, id),
    // Most changes only move comments with their cells.
    saysTheSame: (comment, before) => shownFields.every(name => comment[name] === before[name]),
    getCommentsHere() {
      const { workbook, view } = editor
      const { activeSheet: sheet } = workbook
      if (!sheet || view?.isDrawingSelected) return []
      // Also one that is not marked, because it is settled: the cell can have no other, so there has to be a way to it.
      const comment = commentOfCell(sheet, sheet.selection.activeCell)
      return comment && canSeeComment(comment) ? [screenIdOf(sheet, comment)] : []
    },
    isBusy: () => false,
    redraw: () => editor.view?.requestDraw(),
    cursorEvents: ['zyl_onSelectionEnd'],
  })
}
