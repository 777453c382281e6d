import { bool, byte, record, string } from '../../base/records/records'

/** Makes a shape the place where somebody is asked to sign. */
export class CSignatureLine extends record(
  {
    id: string,
    /** The date of signing is shown beside the signature. */
    showDate: bool,
    instructions: string,
    signer: string,
    /** Under the signer's name, such as his title. */
    signer2: string,
    email: string,

    // What only files and whoever signs know

    addlXml: string,
    allowComments: bool,
    ext: byte,
    /** New ones are, too. */
    isSignatureLine: bool,
    provId: string,
    instructionsSet: bool,
    provUrl: string,
  },
  'flags',
) {}
