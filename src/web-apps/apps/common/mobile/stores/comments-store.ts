import { makeAutoObservable } from 'mobx'

/** What somebody has written, and what the current user may do with it. */
interface Written {
  readonly userId: string
  /** As it is stored, with the group of the author. */
  readonly userName: string
  /** To be shown. */
  readonly parsedName: string
  readonly userColor: string
  readonly userInitials: string
  /** In ms since 1970. Undefined where nobody knows it: other programs can leave it out. */
  readonly time: number | undefined
  readonly editable: boolean
  readonly removable: boolean
}

export interface ReplyRecord extends Written {
  /** Its place among the answers. */
  readonly ind: number
  readonly reply: string
}

export interface CommentRecord extends Written {
  readonly uid: string
  /** On sheets: "doc" for comments on the whole workbook, otherwise "sheet" and the sheet's id. */
  readonly groupName?: string | undefined
  /** It is about the whole document. */
  readonly unattached: boolean
  readonly comment: string
  readonly resolved: boolean
  /** The text that the comment is about. */
  readonly quote: string
  readonly replies: readonly ReplyRecord[]
  /** Others keep it from the user. */
  readonly hide: boolean
}

/** What can become another one. */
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
  'editable',
  'removable',
  'replies',
  'hide',
] as const satisfies readonly (keyof CommentRecord)[]

export type CommentFields = Pick<CommentRecord, (typeof changeableFields)[number]>

export class CommentsStore {
  /** Comments without a group. */
  collectionComments: CommentRecord[] = []
  groupCollectionComments: CommentRecord[] = []
  /** Names of the groups to show; unset shows all. */
  filter: readonly string[] | undefined = undefined
  showComments: CommentRecord[] = []
  /** Being edited or answered. */
  currentComment: CommentRecord | null = null
  currentReply: ReplyRecord | null = null
  isOpenAddComment = false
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
    this.removeComments([uid])
  }

  removeComments(uids: readonly string[]): void {
    const gone = new Set(uids)
    const without = (comments: readonly CommentRecord[]) => comments.filter(({ uid }) => !gone.has(uid))
    this.collectionComments = without(this.collectionComments)
    this.groupCollectionComments = without(this.groupCollectionComments)
    this.showComments = without(this.showComments)
    // Nothing can be written about what is gone.
    if (!this.currentComment || !gone.has(this.currentComment.uid)) return
    this.openEditComment(false)
    this.openAddReply(false)
    this.openEditReply(false)
  }

  changeComment(uid: string, changed: CommentFields): void {
    const found = this.findComment(uid)
    if (found) for (const field of changeableFields) Reflect.set(found, field, changed[field])
  }

  changeShowComment(uids: readonly string[]): void {
    this.showComments = uids.flatMap(uid => this.findComment(uid) ?? [])
  }

  removeShowComment(uid: string): void {
    this.showComments = this.showComments.filter(comment => comment.uid !== uid)
  }

  changeFilter(names: readonly string[] | undefined): void {
    this.filter = names
  }

  /** The grouped comments that the filter shows, group by group; false when nothing is filtered. */
  get groupCollectionFilter(): CommentRecord[] | false {
    if (!this.filter || this.groupCollectionComments.length === 0) return false
    return this.filter.flatMap(name => this.groupCollectionComments.filter(comment => comment.groupName === name))
  }

  /** A screen for writing is open. */
  get isWriting(): boolean {
    return this.isOpenAddComment || this.isOpenEditComment || this.isOpenAddReply || this.isOpenEditReply
  }

  openAddComment(open: boolean): void {
    this.isOpenAddComment = open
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

  openEditReply(open: boolean, comment?: CommentRecord, reply?: ReplyRecord): void {
    if (open === this.isOpenEditReply) return
    this.isOpenEditReply = open
    this.currentComment = (open && comment) || null
    this.currentReply = (open && reply) || null
  }
}
