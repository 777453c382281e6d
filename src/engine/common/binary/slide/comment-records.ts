import { attributeBlock, countedRecords } from '../../base/records/forms'
import type { Kind } from '../../base/records/records'
import { CCommentAuthor, CCommentExtension, CWriteCommentData } from '../../../slide/model/comments/comment-records'
import { inRecord } from '../drawing/kind-records'

/** File format of the table with all authors of comments. */
export const storedAuthors: Kind<readonly CCommentAuthor[]> = countedRecords(
  attributeBlock(CCommentAuthor, { name: 0, initials: 1, id: 2, lastNumber: 3 }),
)

/** File format of the comments of a slide or of the presentation. Each comment comes before its replies. */
export const storedComments: Kind<readonly CWriteCommentData[]> = inRecord(
  0,
  countedRecords(
    attributeBlock(
      CWriteCommentData,
      {
        authorId: 0,
        date: 1,
        number: 2,
        x: 3,
        y: 4,
        text: 5,
        parentAuthorId: 6,
        parentNumber: 7,
        additionalData: 8,
      },
      { extension: [0, attributeBlock(CCommentExtension, { further: 9 })] },
    ),
  ),
)
