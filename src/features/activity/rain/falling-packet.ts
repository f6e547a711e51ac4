/** The size of each kind, and how many of a hundred are of it. */
const kinds = {
  packet: { width: 63.16, height: 113.65, share: 60 },
  ingot: { width: 90, height: 112, share: 22 },
  coin: { width: 96, height: 96, share: 18 },
}
export type PacketKind = keyof typeof kinds

/** One of the things that fall, and how. */
export interface FallingPacket {
  id: number
  kind: PacketKind
  width: number
  height: number
  /** Where it starts: 0 at the left edge of what it falls through, 1 at the right one. */
  x: number
  /** Of the whole fall, in ms. */
  duration: number
  /** How far it has turned at the end, in radians. */
  rotation: number
  /** How far it has drifted sideways at the end. */
  sway: number
}

let lastId = 0

export function makePacket(): FallingPacket {
  const kind = drawKind()
  const { width, height } = kinds[kind]
  return {
    id: ++lastId, kind, width, height,
    x: Math.random(),
    duration: 2200 + Math.floor(Math.random() * 1400),
    rotation: (Math.random() - 0.5) * 0.5,
    sway: (Math.random() - 0.5) * 80,
  }
}

function drawKind(): PacketKind {
  let drawn = Math.random() * 100
  return (Object.keys(kinds) as PacketKind[]).find(kind => (drawn -= kinds[kind].share) < 0)!
}
