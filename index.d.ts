/** The module's version. */
export function version(): string;
