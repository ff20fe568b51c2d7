/** Something that happens on the effects' clock: once, or in every frame of a while. */
interface Task {
  readonly start: number;
  readonly end: number;
  /** Gets 0 to 1. */
  readonly fn?: (progress: number) => void;
  readonly done?: () => void;
}

export class TaskList {
  private readonly tasks: Task[] = [];

  get length(): number {
    return this.tasks.length;
  }

  add(task: Task): void {
    this.tasks.push(task);
  }

  clear(): void {
    this.tasks.length = 0;
  }

  /** From the last to the first, so that what a task adds waits for the next frame. */
  run(time: number): void {
    const { tasks } = this;
    for (let i = tasks.length - 1; i >= 0; i--) {
      const task = tasks[i];
      if (!task || task.start > time) continue;
      const { start, end, fn, done } = task;
      fn?.(end === start ? 1 : Math.min(1, (time - start) / (end - start)));
      if (time < end) continue;
      const last = tasks.pop();
      if (last && last !== task) tasks[i] = last;
      done?.();
    }
  }
}
