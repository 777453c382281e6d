/**
 * Imports all modules of the text engine that register something: classes of objects, kinds of changes, elements of
 * runs, results of fields. Code that creates documents imports this, so that it doesn't depend on what else is loaded.
 */
import './containers/hyperlink-container'
import './containers/simple-field'
import './fields/field-char'
import './fields/style-reference'
import './floating/paragraph-drawing'
import './marks/bookmark-mark'
import './marks/comment-mark'
import './marks/comments-manager'
import './marks/move-mark'
import './numbering/numbering-changes'
import './numbering/numbering-table'
import './paragraph/paragraph'
import './paragraph/paragraph-block-element'
import './paragraph/paragraph-setters'
import './styles/style-changes'
import './styles/style-collection'
import './styles/text-list-style'
