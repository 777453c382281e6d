/*
 * Shows the versions in the version history store as sections, one for each version group, and
 * marks the version that is open in the editor. The component keeps no state of its own. A tap
 * goes to the controller, and because the component is an `observer`, it is rendered again when
 * the store data it has read changes.
 */
import { observer } from 'mobx-react-lite'
import { UserInfoParser } from '../../../../../engine/common/base/user-info-parser'
import { AuthorSign } from '../collaboration/author-sign'
import { useServices } from '../services/services-context'
import { TextButton } from '../ui/buttons'
import { Page } from '../ui/pages'
import type { VersionHistoryController } from './version-history-controller'
import './version-history.css'

/** Page with all versions, the newest first. */
export const VersionHistoryPage = observer(function VersionHistoryPage(props: {
  readonly controller: VersionHistoryController
}) {
  const { controller } = props
  const { stores, translation } = useServices()
  const { arrVersions, currentVersion } = stores.storeVersionHistory
  const text = (name: string) => translation.t(`Common.VersionHistory.${name}`)
  // A single change can't be shown without the whole version.
  const revisions = arrVersions.filter(({ isRevision }) => isRevision)
  // A `Set` keeps the order in which values are first added, so the groups follow the order of the
  // versions. For example, revisions 3 and 2 in group 'two' and revision 1 in group '1' become
  // [[3, 2], [1]]. A group name comes from at least one revision, so no group is empty and
  // `versions[0]!` below holds.
  const groups = [...new Set(revisions.map(({ group }) => group))].map(group =>
    revisions.filter(version => version.group === group),
  )
  return (
    <Page title={text('textVersionHistory')}>
      {groups.map(versions => (
        <section key={versions[0]!.revision} className="rows">
          <h2 className="version-history__title">
            {versions.some(({ selected }) => selected) && `${text('textCurrent')} - `}
            {text('textVersion')} {versions[0]!.revision}
          </h2>
          <ul className="version-history__list">
            {versions.map(version => {
              const { revision, created, username, usercolor, selected, canRestore } = version
              // Compared by number, so the mark stays right if the store replaces its version
              // objects. This is not the same as `selected`, which gives the heading its "current"
              // text and hides the button for restoring.
              const isShown = currentVersion?.revision === revision
              const name = UserInfoParser.getParsedName(username)
              return (
                <li key={revision} className={isShown ? 'row-with-end version-history__item_active' : 'row-with-end'}>
                  <button
                    type="button"
                    className="row version-history__item"
                    aria-pressed={isShown}
                    onClick={() => isShown || controller.select(version)}
                  >
                    <AuthorSign color={usercolor} initials={stores.users.getInitials(name)} />
                    <span className="row-title">
                      <span dir="auto">{created}</span>
                      <small dir="auto">{name}</small>
                    </span>
                  </button>
                  {isShown && !selected && canRestore && (
                    <TextButton text={text('textRestore')} onClick={() => void controller.restore(version)} />
                  )}
                </li>
              )
            })}
          </ul>
        </section>
      ))}
    </Page>
  )
})
