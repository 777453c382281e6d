/** Reports the comments of a workbook to the screens. */
import { zyl_CCommentData } from '../../common/editor/comments/comment-data'
import { CommentReporter } from '../../common/editor/comments/comment-reporter'
import { canSeeComment, commentOfCell } from '../model/comments/comment-changes'
import type { CommentData } from '../model/comments/comment-data'
import type { Workbook } from '../model/workbook'
import type { Worksheet } from '../model/worksheet'
import type { SpreadsheetEditor } from './spreadsheet-editor'

type Comment = Readonly<CommentData>

/** Fields whose changes are reported to the screens. They don't need to know where a comment is. */
const shownFields = ['text', 'userId', 'userName', 'time', 'utcTime', 'quoteText', 'solved', 'replies'] as const

export interface PlacedComment {
  readonly sheet: Worksheet
  readonly comment: Comment
}

/**
 * Returns the id of a comment for the screens. It begins with the group in which the screens list the comment: "doc"
 * for the whole workbook, or "sheet" with the id of the sheet. After the last "_" comes the id of the comment itself.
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
    // Most changes only move comments together with their cells.
    isUnchanged: (comment, before) => shownFields.every(name => comment[name] === before[name]),
    getCommentsHere() {
      const { workbook, view } = editor
      const { activeSheet: sheet } = workbook
      if (!sheet || view?.isDrawingSelected) return []
      // This includes a resolved comment, although it is not marked. The cell can't have another one, so the user must
      // be able to open it.
      const comment = commentOfCell(sheet, sheet.selection.activeCell)
      return comment && canSeeComment(comment) ? [screenIdOf(sheet, comment)] : []
    },
    isBusy: () => false,
    redraw: () => editor.view?.requestDraw(),
    cursorEvents: ['zyl_onSelectionEnd'],
  })
}
