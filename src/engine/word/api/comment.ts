/*
 * Lets scripts read the text of a comment and remove the comment from the document.
 */
import { parentsOf } from '../text/containers/item-rows'
import { CCommentsManager } from '../text/marks/comments-manager'
import { DocComment } from '../text/marks/doc-comment'
import { CParagraph } from '../text/paragraph/paragraph'
import { ApiObject, registerApiClass } from './api-object'
import { change } from './script-change'
import { documentOf } from './text-places'

export class ApiComment extends ApiObject<DocComment> {
  protected readonly kindName = 'comment'

  GetText(): string {
    return this.element.data.Text ?? ''
  }

  Remove(): boolean {
    const { collection, id } = this.element
    // The script's object can outlive the comment, so a comment that its collection no longer
    // holds gives false.
    if (!(collection instanceof CCommentsManager) || !collection.getComment(id)) return false
    // The document is looked up through the start mark before the removal. A comment without such
    // a mark is removed too, with an empty list for `change`.
    const mark = collection.getMarks(id)?.start
    const paragraph = mark && parentsOf(mark).find(parent => parent instanceof CParagraph)
    const document = paragraph && documentOf(paragraph)
    return change(document ? [document] : [], false, () => {
      collection.removeComment(id)
      return true
    })
  }
}

registerApiClass(element => (element instanceof DocComment ? new ApiComment(element) : undefined))
