const headerPlace = 0x3c
const signature = Buffer.from('PE\0\0', 'latin1')
/** From the signature: four bytes of it, twenty of the file header, sixty-eight of the optional one. */
const subsystemPlace = 4 + 20 + 68
const graphical = 2
const console = 3

/** The program without the black window that Windows opens for programs of the console. */
export function withoutConsole(program: Uint8Array): Uint8Array {
  const changed = Buffer.from(program)
  const header = changed.readUInt32LE(headerPlace)
  const found = changed.subarray(header, header + signature.length)
  const place = header + subsystemPlace
  if (!found.equals(signature) || changed.readUInt16LE(place) !== console) throw new Error('not a console program')
  changed.writeUInt16LE(graphical, place)
  return changed
}
