/** In milliseconds: tells clicks and keys that are meant from those that come too quickly to be. */
export const delays = {
  /** People need so long to see that something else has come under the pointer. */
  glance: 300,
  /** Systems count two clicks within this time as a double click. */
  click: 500,
  /** An impatient user clicks again within this time. */
  impatience: 700,
  /** After such a pause, the user isn't typing any more. */
  typing: 1000,
}
