import { makeAutoObservable } from 'mobx'

/** Text by some user, and what the current user may do with it. */
interface Written {
  readonly userId: string
  /** Name as it is stored, including the author's group. */
  readonly userName: string
  /** Name to show, without the author's group. */
  readonly parsedName: string
  readonly userColor: string
  readonly userInitials: string
  /** Time of writing in ms since 1970, or undefined if it isn't known, because other programs can leave it out. */
  readonly time: number | undefined
  readonly editable: boolean
  readonly removable: boolean
}

export interface ReplyRecord extends Written {
  /** Index among the replies to the comment. */
  readonly ind: number
  readonly reply: string
}

export interface CommentRecord extends Written {
  readonly uid: string
  /** Group of a comment in a workbook: "doc" for the whole workbook, otherwise "sheet" and the sheet's id. */
  readonly groupName?: string | undefined
  /** Whether the comment is about the whole document. */
  readonly unattached: boolean
  readonly comment: string
  readonly resolved: boolean
  /** Text that the comment is about. */
  readonly quote: string
  readonly replies: readonly ReplyRecord[]
  /** Whether the comment is hidden from the user because of the author's group. */
  readonly hide: boolean
}

/** Whether anybody has written anything. In PDF files, each mark has a comment, even if it is empty. */
export const isWritten = ({ comment, quote, replies }: CommentRecord): boolean =>
  globalThis.editorType !== 'pdfe' || comment !== '' || quote !== '' || replies.length > 0

/** Fields that can change in an existing comment. */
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
  /** Names of the groups to show, or undefined to show all. */
  filter: readonly string[] | undefined = undefined
  showComments: CommentRecord[] = []
  /** Comment that the user is editing or replying to. */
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
    // A removed comment can't be edited or replied to.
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

  /** Comments in the groups of the filter, group by group, or false if there is no filter or no comment has a group. */
  get groupCollectionFilter(): CommentRecord[] | false {
    if (!this.filter || this.groupCollectionComments.length === 0) return false
    return this.filter.flatMap(name => this.groupCollectionComments.filter(comment => comment.groupName === name))
  }

  /** Comments for the list of all comments, the newest first. Includes those that are hidden from the user. */
  get listed(): CommentRecord[] {
    return (this.groupCollectionFilter || this.collectionComments)
      .filter(isWritten)
      .toSorted((a, b) => (b.time ?? 0) - (a.time ?? 0))
  }

  /** Whether a screen for writing a comment or a reply is open. */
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
