/** How people press and type, in milliseconds: it tells what they mean from what only comes of a quick hand. */
export const delays = {
  /** Sooner nobody has seen what has changed under his pointer or his keyboard. */
  glance: 300,
  /** All that belongs to one click: press, release, and the second half of a double one, for which systems wait as long. */
  click: 500,
  /** Whoever waits for something to happen clicks again within it. */
  impatience: 700,
}
