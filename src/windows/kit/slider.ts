/** How far a finger moves before it is clear what it is after. */
const SLACK = 8;

/** The groove is filled up to the coin. */
function fillGroove(slider: HTMLInputElement): void {
  const [min, max] = [Number(slider.min), Number(slider.max)];
  slider.style.setProperty('--p', `${((Number(slider.value) - min) / (max - min)) * 100}%`);
}

/**
 * What a slider sets follows the hand that moves it. A finger may only want to scroll the page, and begin on a slider: until it
 * has gone along the groove or has tapped it, nothing is set; and what the browser takes for scrolling after all is put back.
 */
export function bindSlider(slider: HTMLInputElement, set: (value: number) => void): void {
  let from = { x: 0, y: 0, value: slider.value };
  let unsure = false;
  /** Where the finger would put the coin meanwhile. */
  let asked = '';

  const put = (value: string): void => {
    const moves = value !== slider.value;
    slider.value = value;
    fillGroove(slider);
    if (moves) set(Number(value));
  };
  /** The arrow keys move the city again, wherever the hand lets go. */
  const leave = (): void => slider.blur();
  const wayOf = ({ clientX, clientY }: PointerEvent) =>
    [Math.abs(clientX - from.x), Math.abs(clientY - from.y)] as const;

  slider.addEventListener('pointerdown', ({ pointerType, clientX: x, clientY: y }) => {
    from = { x, y, value: slider.value };
    asked = slider.value;
    unsure = pointerType !== 'mouse';
    addEventListener('pointerup', leave, { once: true });
  });
  slider.addEventListener('click', leave);
  slider.addEventListener('input', () => {
    if (unsure) {
      asked = slider.value;
      slider.value = from.value;
    } else {
      fillGroove(slider);
      set(Number(slider.value));
    }
  });
  slider.addEventListener('pointermove', (event) => {
    const [along, across] = wayOf(event);
    if (!unsure || along <= Math.max(SLACK, across)) return;
    unsure = false;
    put(asked);
  });
  slider.addEventListener('pointerup', (event) => {
    if (unsure && Math.max(...wayOf(event)) <= SLACK) put(asked);
    unsure = false;
  });
  slider.addEventListener('pointercancel', () => {
    unsure = false;
    put(from.value);
  });
  fillGroove(slider);
}
