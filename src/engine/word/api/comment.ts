import { DocComment } from '../text/marks/doc-comment'
import { ApiObject, registerApiClass } from './api-object'
import { change } from './script-change'

export class ApiComment extends ApiObject<DocComment> {
  protected readonly kindName = 'comment'

  GetText(): string {
    return this.element.data.Text ?? ''
  }

  Remove(): boolean {
    const { collection, id } = this.element
    if (!isHolder(collection) || !collection.getComment(id)) return false
    return change([], false, () => {
      collection.removeComment(id)
      return true
    })
  }
}

interface CommentHolder {
  getComment(id: string): DocComment | null
  removeComment(id: string): void
}

function isHolder(collection: object | undefined): collection is CommentHolder {
  return collection !== undefined && 'removeComment' in collection
}

registerApiClass(element => (element instanceof DocComment ? new ApiComment(element) : undefined))
