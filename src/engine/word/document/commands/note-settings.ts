import { sectionFields } from '../../sections/section-changes'
import { CNoteSettings } from '../../sections/section-settings'
import type { Document } from '../document'
import { currentSection } from './current-section'

/** Changes the format of footnotes in the current section, or in all sections. Undefined fields remain unchanged. */
export function applyFootnoteSettings(document: Document, settings: Readonly<CNoteSettings>, toAll: boolean): void {
  apply(document, 'footnotePr', settings, toAll)
}

/**
 * Changes the format of endnotes in the current section, or in all sections. Their position always applies to the whole
 * document.
 */
export function applyEndnoteSettings(document: Document, settings: Readonly<CNoteSettings>, toAll: boolean): void {
  const ofSections = settings.copy()
  ofSections.pos = undefined
  apply(document, 'endnotePr', ofSections, toAll)
  if (settings.pos !== undefined) apply(document, 'endnotePr', new CNoteSettings({ pos: settings.pos }), true)
}

function apply(
  document: Document,
  field: 'footnotePr' | 'endnotePr',
  settings: Readonly<CNoteSettings>,
  toAll: boolean,
): void {
  const sections = toAll ? document.sections.entries.map(({ section }) => section) : [currentSection(document)]
  for (const section of sections) {
    const before = section.settings[field]
    const next = before.copy().merge(settings)
    if (!next.isEqual(before)) sectionFields[field].set(section, next)
  }
}
