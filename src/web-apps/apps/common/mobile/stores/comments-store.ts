import { makeAutoObservable } from 'mobx'

/** What a screen may change of a comment. */
interface CommentFields {
  comment: string
  userId: string
  userName: string
  parsedName: string
  userInitials: string
  userColor: string
  resolved: boolean
  /** The text that the comment is about. */
  quote: string
  time: number
  date: string
  editable: boolean
  removable: boolean
  replies: CommentReply[]
  hide: boolean
}

export interface CommentRecord extends CommentFields {
  readonly uid: string
  readonly groupName?: string
}

interface CommentReply {
  readonly userId: string
  readonly reply: string
}

const changeableFields = [
  'comment',
  'userId',
  'userName',
  'parsedName',
  'userInitials',
  'userColor',
  'resolved',
  'quote',
  'time',
  'date',
  'editable',
  'removable',
  'replies',
  'hide',
] as const satisfies readonly (keyof CommentFields)[]

export class CommentsStore {
  /** Comments without a group. */
  collectionComments: CommentRecord[] = []
  groupCollectionComments: CommentRecord[] = []
  /** Names of the groups to show; unset shows all. */
  filter: readonly string[] | undefined = undefined
  showComments: CommentRecord[] = []
  /** Being edited or answered. */
  currentComment: CommentRecord | null = null
  currentReply: CommentReply | null = null
  isOpenEditComment = false
  isOpenAddReply = false
  isOpenEditReply = false

  constructor() {
    makeAutoObservable(this, { findComment: false })
  }

  addComment(comment: CommentRecord): void {
    if (comment.groupName) this.groupCollectionComments.push(comment)
    else this.collectionComments.push(comment)
  }

  findComment(uid: string): CommentRecord | undefined {
    const hasUid = (comment: CommentRecord) => comment.uid === uid
    return this.collectionComments.find(hasUid) ?? this.groupCollectionComments.find(hasUid)
  }

  removeComment(uid: string): void {
    if (!removeFirst(this.collectionComments, uid)) removeFirst(this.groupCollectionComments, uid)
    this.removeShowComment(uid)
  }

  changeComment(uid: string, changed: CommentRecord): void {
    const found = this.findComment(uid)
    if (found) for (const field of changeableFields) Reflect.set(found, field, changed[field])
  }

  changeShowComment(uids: readonly string[]): void {
    this.showComments = uids.flatMap(uid => this.findComment(uid) ?? [])
  }

  removeShowComment(uid: string): void {
    removeFirst(this.showComments, uid)
  }

  changeFilter(names: readonly string[] | undefined): void {
    this.filter = names
  }

  /** The grouped comments that the filter shows, group by group; false when nothing is filtered. */
  get groupCollectionFilter(): CommentRecord[] | false {
    if (!this.filter || this.groupCollectionComments.length === 0) return false
    return this.filter.flatMap(name => this.groupCollectionComments.filter(comment => comment.groupName === name))
  }

  openEditComment(open: boolean, comment?: CommentRecord): void {
    if (open === this.isOpenEditComment) return
    this.isOpenEditComment = open
    this.currentComment = (open && comment) || null
  }

  openAddReply(open: boolean, comment?: CommentRecord): void {
    if (open === this.isOpenAddReply) return
    this.isOpenAddReply = open
    this.currentComment = (open && comment) || null
  }

  openEditReply(open: boolean, comment?: CommentRecord, reply?: CommentReply): void {
    if (open === this.isOpenEditReply) return
    this.isOpenEditReply = open
    this.currentComment = (open && comment) || null
    this.currentReply = (open && reply) || null
  }
}

function removeFirst(comments: CommentRecord[], uid: string): boolean {
  const index = comments.findIndex(comment => comment.uid === uid)
  if (index >= 0) comments.splice(index, 1)
  return index >= 0
}
