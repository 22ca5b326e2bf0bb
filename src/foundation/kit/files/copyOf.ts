/** Pairs the elements of a region with those of its copy. */
export function twins<E extends Element>(region: Element, copy: Element, selector: string) {
  const copies = copy.querySelectorAll<E>(selector)
  return Array.from(region.querySelectorAll<E>(selector), (element, index) => [element, copies[index]] as const)
}

/** Copies a region as the user sees it, with typed values and drawings, which `cloneNode` leaves out. */
export function copyOf(region: HTMLElement): HTMLElement {
  const copy = region.cloneNode(true) as HTMLElement
  for (const [input, twin] of twins<HTMLInputElement>(region, copy, 'input')) {
    twin.setAttribute('value', input.value)
    twin.toggleAttribute('checked', input.checked)
  }
  for (const [area, twin] of twins<HTMLTextAreaElement>(region, copy, 'textarea')) twin.textContent = area.value
  for (const [option, twin] of twins<HTMLOptionElement>(region, copy, 'option'))
    twin.toggleAttribute('selected', option.selected)
  for (const [canvas, twin] of twins<HTMLCanvasElement>(region, copy, 'canvas')) {
    const picture = Object.assign(new Image(), { src: canvas.toDataURL(), className: canvas.className })
    picture.style.cssText = twin.style.cssText
    twin.replaceWith(picture)
  }
  return copy
}
