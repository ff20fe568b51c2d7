/** What has been drawn since it was last set to nothing. */
export interface Drawn {
  calls: number;
  triangles: number;
}

/** Counts what a page would draw, and paints nothing, so that only our own work takes time. It also runs by its text alone. */
export function countDrawn(): Drawn {
  const drawn = { calls: 0, triangles: 0 };
  // All models are made of plain triangles, three corners each.
  const count = (corners: number, copies = 1): void => {
    drawn.calls += 1;
    drawn.triangles += (corners / 3) * copies;
  };
  const countAll = (list: Iterable<number>, length: number, copies?: Iterable<number>): void => {
    const times = copies && [...copies];
    const corners = [...list].slice(0, length).map((some, i) => some * (times?.[i] ?? 1));
    count(corners.reduce((sum, some) => sum + some, 0));
  };
  const gl = WebGL2RenderingContext.prototype;
  gl.drawElements = (_mode, corners) => count(corners);
  gl.drawArrays = (_mode, _first, corners) => count(corners);
  gl.drawElementsInstanced = (_mode, corners, _type, _at, copies) => count(corners, copies);
  gl.drawArraysInstanced = (_mode, _first, corners, copies) => count(corners, copies);
  const extension: (name: string) => unknown = gl.getExtension;
  const many: Partial<WEBGL_multi_draw> = {
    multiDrawArraysWEBGL: (_mode, _firsts, _at, counts, _from, length) => countAll(counts, length),
    multiDrawElementsWEBGL: (_mode, counts, _from, _type, _offsets, _at, length) => countAll(counts, length),
    multiDrawElementsInstancedWEBGL: (_mode, counts, _from, _type, _offsets, _at, copies, _first, length) =>
      countAll(counts, length, copies),
  };
  Object.assign(gl, {
    getExtension(this: WebGL2RenderingContext, name: string): unknown {
      const found = extension.call(this, name);
      return found && name === 'WEBGL_multi_draw' ? Object.assign(found, many) : found;
    },
  });
  return drawn;
}
