import { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { ShownRevision } from '../revisions/moved-text-groups'
import { getReviewColour } from '../text/drawing/text-colors'
import { CParagraphDrawing } from '../text/floating/paragraph-drawing'
import type { CParagraphProps } from '../text/props/paragraph-props'
import { c_oZylRevisionsMove } from '../text/props/review-info'
import type { CRunProps } from '../text/props/run-props'
import { c_oZylRevisionsChangeType } from '../text/revisions/revision'
import type { CRunElement } from '../text/run/run-element'

/** What stands between pieces of text. */
export const RevisionObject = { Image: 0, Shape: 1, Chart: 2, Equation: 3 } as const
export type RevisionObject = (typeof RevisionObject)[keyof typeof RevisionObject]

export type RevisionText = readonly (string | RevisionObject)[]

/** A tracked change, as screens describe it and give it back. */
export class RevisionChange {
  readonly revision: ShownRevision
  private readonly isDown: boolean

  /** `isMovedDown`: of moved text, whether its new place stands below the old one. */
  constructor(revision: ShownRevision, { isMovedDown = false } = {}) {
    this.revision = revision
    this.isDown = isMovedDown
  }

  /** Formatting of rows counts as that of their table. */
  get_Type(): c_oZylRevisionsChangeType {
    const { RowPr, TablePr } = c_oZylRevisionsChangeType
    return this.revision.kind === RowPr ? TablePr : this.revision.kind
  }

  /** What was added or removed, or the properties that have changed. */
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

  /** In ms since 1970, UTC; "" when it is not known. */
  get_DateTime(): number | '' {
    return this.revision.date || ''
  }

  get_UserName(): string {
    return this.revision.userName
  }

  get_UserId(): string {
    return this.revision.userId
  }

  /** Six digits. */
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
