/*
 * Renders one row per entry of `users.editUsers`, with the sign and name of the user. An entry
 * whose `count` is above 1 gets it after the name: with a count of 2, "Ann" reads "Ann (2)". Rows
 * are keyed by `idOriginal`.
 */
import { observer } from 'mobx-react-lite'
import { useServices } from '../services/services-context'
import { Page } from '../ui/pages'
import { AuthorSign } from './author-sign'

/** Page that lists all users who are currently editing the document. */
export const UsersPage = observer(function UsersPage() {
  const { stores, translation } = useServices()
  return (
    <Page title={translation.t('Common.Collaboration.textUsers')}>
      <section className="rows">
        <ul className="coauth__list">
          {stores.users.editUsers.map(({ idOriginal, color, initials, name, count }) => (
            <li key={idOriginal} className="row">
              <AuthorSign color={color} initials={initials} />
              <span className="row-title">{count > 1 ? `${name} (${count})` : name}</span>
            </li>
          ))}
        </ul>
      </section>
    </Page>
  )
})
