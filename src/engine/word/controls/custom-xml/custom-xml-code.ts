/** Code that only documents with XML data need. */
export { CCustomXmlManager } from './custom-xml-manager'
export { CCustomXmlPart } from './custom-xml-part'
export { CCustomXmlSchemaList } from './xml-namespaces'
