/** Tells the surrounding editor who may open the document. */
import { element } from './support/page-element'

/**
 * Posts the names of the submitted form fields to the parent window as users with full access, and
 * tells whether the form was changed.
 */
const people = element<HTMLFormElement>('people')
let hasChanged = false
people.addEventListener('change', () => (hasChanged = true))
people.addEventListener('submit', event => {
  event.preventDefault()
  // Unchecked boxes aren't in the form data, so they are left out.
  const sharingSettings = Array.from(new FormData(people).keys(), user => ({ user, permissions: 'Full access' }))
  const message = { Referer: 'hollowmere', needUpdate: hasChanged, sharingSettings }
  window.parent.postMessage(JSON.stringify(message), location.origin)
})
