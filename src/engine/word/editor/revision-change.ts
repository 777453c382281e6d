import { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { ShownRevision } from '../revisions/moved-text-groups'
import { getReviewColour } from '../text/drawing/text-colors'
import { CParagraphDrawing } from '../text/floating/paragraph-drawing'
import type { CParagraphProps } from '../text/props/paragraph-props'
import { c_oZylRevisionsMove } from '../text/props/review-info'
import type { CRunProps } from '../text/props/run-props'
import { c_oZylRevisionsChangeType } from '../text/revisions/revision'
import type { CRunElement } from '../text/run/run-element'

/** Kinds of objects among the text of a tracked change. */
export const RevisionObject = { Image: 0, Shape: 1, Chart: 2, Equation: 3 } as const
export type RevisionObject = (typeof RevisionObject)[keyof typeof RevisionObject]

export type RevisionText = readonly (string | RevisionObject)[]

/** A tracked change, as screens receive it and pass it back. */
export class RevisionChange {
  readonly revision: ShownRevision
  private readonly isDown: boolean

  /** `isMovedDown` tells whether moved text is now below its old place. */
  constructor(revision: ShownRevision, { isMovedDown = false } = {}) {
    this.revision = revision
    this.isDown = isMovedDown
  }

  /** Returns the kind of change. Formatting of rows counts as formatting of their table. */
  get_Type(): c_oZylRevisionsChangeType {
    const { RowPr, TablePr } = c_oZylRevisionsChangeType
    return this.revision.kind === RowPr ? TablePr : this.revision.kind
  }

  /** Returns the added or removed content, or the changed properties. */
  get_Value(): RevisionText | Readonly<CRunProps> | Readonly<CParagraphProps> | undefined {
    const { revision } = this
    if (!('value' in revision)) return undefined
    return 'map' in revision.value ? revision.value.map(nameObject) : revision.value
  }

  get_MoveType(): c_oZylRevisionsMove {
    return this.revision.moveType
  }

  is_MovedDown(): boolean {
    return this.isDown
  }

  /** Returns the time of the change in ms since 1970 (UTC), or "" if it is unknown. */
  get_DateTime(): number | '' {
    return this.revision.date || ''
  }

  get_UserName(): string {
    return this.revision.userName
  }

  get_UserId(): string {
    return this.revision.userId
  }

  /** Returns the colour of the author as six hexadecimal digits. */
  get_UserColor(): { get_hex(): string } {
    const { userId: UserId, userName: UserName } = this.revision
    const { R, G, B } = getReviewColour({ UserId, UserName })
    return { get_hex: () => [R, G, B].map(part => part.toString(16).padStart(2, '0')).join('') }
  }
}

function nameObject(piece: string | CRunElement): string | RevisionObject {
  if (typeof piece === 'string') return piece
  if (!(piece instanceof CParagraphDrawing)) return RevisionObject.Equation
  const kind = piece.graphic instanceof GraphicObjectBase ? piece.graphic.kind : undefined
  if (kind === 'chart') return RevisionObject.Chart
  return kind === 'picture' ? RevisionObject.Image : RevisionObject.Shape
}
