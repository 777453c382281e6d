/*
 * Renders the mobile page on which one tracked change is described, decided on and left for the
 * previous or next one. The page holds no list of its own: its buttons send commands to the
 * editor, the editor reports changes through the callback that `ReviewStart` registers, and that
 * callback fills the review store. Both components are tied together by the first entry of the
 * store's `dataChanges`, which the page reads and passes to `ShownChange`. `describeChange`
 * supplies the wording there, while the page itself works out from the user's rights and the
 * preview state which buttons appear and which are disabled.
 */
import { observer } from 'mobx-react-lite'
import { UserInfoParser } from '../../../../../engine/common/base/user-info-parser'
import { c_oZylRevisionsMove } from '../../../../../engine/word/text/props/review-info'
import type { RevisionChange } from '../../../../../engine/word/editor/revision-change'
import { CommentHeader } from '../comments/comment-header'
import { useServices } from '../services/services-context'
import { IconButton, TextButton } from '../ui/buttons'
import { Page } from '../ui/pages'
import { describeChange } from './change-description'
import { reviewEditorOf } from './review-controller'
import './review.css'

/** Page that describes one change, with buttons to decide on it and to go to other changes. */
export const ReviewChangePage = observer(function ReviewChangePage() {
  const services = useServices()
  const { stores, translation } = services
  const { storeReview, storeAppOptions } = stores
  const { isReviewOnly, isProtected, canReview, canUseReviewPermissions, user } = storeAppOptions
  const text = (name: string) => translation.t(`Common.Collaboration.${name}`)
  // Only the first reported change is shown. With an empty list this is undefined, which gives the
  // text "textNoChanges" and disables accepting and rejecting.
  const [change] = storeReview.dataChanges
  const { isPreview } = storeReview
  // The check for undefined must stay first, because the later operands call methods of the
  // change. If review permissions are not in use, the author's name is not examined at all.
  const isEditable =
    change !== undefined &&
    (isReviewOnly
      ? change.get_UserId() === user.id
      : !canUseReviewPermissions || UserInfoParser.canEditReview(change.get_UserName()))
  // Disables the accept and reject buttons. It is also true when there is no change, so `decide`
  // is not reached from them with undefined.
  const isDecided = !isEditable || isPreview || !canReview
  // Looked up again at each use instead of being kept, and undefined if the application's
  // documents record no changes. The calls below then do nothing.
  const editor = () => reviewEditorOf(services)
  const decide = (name: 'zyl_AcceptChanges' | 'zyl_RejectChanges', { movesOn = true } = {}) => {
    editor()?.[name](change)
    // Without a delay argument the request still waits until the current click handler has
    // finished, so the editor completes the decision before it is asked for the next change.
    // Deleting passes `movesOn: false` and skips this request.
    if (movesOn) setTimeout(() => editor()?.zyl_GetNextRevisionsChange())
  }
  return (
    <Page title={text('textReviewChange')}>
      <div className="page-review">
        <div className="reviewed-change">
          {change ? <ShownChange change={change} /> : <p>{text('textNoChanges')}</p>}
        </div>
        <div className="review-bar" role="toolbar">
          {!isReviewOnly && !isProtected && (
            <>
              <TextButton
                id="btn-accept-change"
                text={text('textAccept')}
                isDisabled={isDecided}
                onClick={() => decide('zyl_AcceptChanges')}
              />
              <TextButton
                id="btn-reject-change"
                text={text('textReject')}
                isDisabled={isDecided}
                onClick={() => decide('zyl_RejectChanges')}
              />
            </>
          )}
          {!isReviewOnly && isEditable && (
            <TextButton
              id="btn-delete-change"
              text={text('textDelete')}
              isDisabled={!canReview || isProtected || isPreview}
              onClick={() => decide('zyl_RejectChanges', { movesOn: false })}
            />
          )}
          {change && change.get_MoveType() !== c_oZylRevisionsMove.NoMove && (
            <IconButton
              id="btn-goto-change"
              icon="goto-change"
              label={text('textGoToMove')}
              onClick={() => editor()?.zyl_FollowRevisionMove(change)}
            />
          )}
          <span className="review-steps">
            <IconButton
              id="btn-prev-change"
              icon="previous-change"
              label={text('textPreviousChange')}
              isDisabled={isPreview}
              onClick={() => editor()?.zyl_GetPrevRevisionsChange()}
            />
            <IconButton
              id="btn-next-change"
              icon="next-change"
              label={text('textNextChange')}
              isDisabled={isPreview}
              onClick={() => editor()?.zyl_GetNextRevisionsChange()}
            />
          </span>
        </div>
      </div>
    </Page>
  )
})

/**
 * Rendered only if a change exists, so its getters are called without a check.
 */
function ShownChange({ change }: { readonly change: RevisionChange }) {
  const services = useServices()
  const { stores, translation } = services
  const name = UserInfoParser.getParsedName(change.get_UserName())
  // An empty string means that the change has no time. The header then gets no `time` property,
  // since parsing the empty text would give NaN.
  const time = change.get_DateTime()
  const { heading, details } = describeChange(change, {
    text: key => translation.t(`Common.Collaboration.${key}`),
    styleName: id => reviewEditorOf(services)?.document.styles.get(id)?.props.Name,
  })
  return (
    <>
      <CommentHeader
        name={name}
        color={`#${change.get_UserColor().get_hex()}`}
        initials={stores.users.getInitials(name)}
        {...(time !== '' && { time: new Date(time).getTime() })}
      />
      <p>
        <strong dir="auto">{heading}</strong> <span dir="auto">{details}</span>
      </p>
    </>
  )
}
