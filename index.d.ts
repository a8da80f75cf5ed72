/** "none" evaluates only; "simplify" simplifies the value as well. */
export interface EvaluateOptions {
  strategy?: "none" | "simplify";
}

/** Text in "simple-math" (also "sm") can't be read at present. */
export type Dialect = "mathematica" | "matlab" | "simple-math" | "sm";

export type Status =
  | "Verified" | "Exact" | "Conditional" | "Approximate" | "Probable"
  | "Candidate" | "Partial" | "ResourceLimited" | "Unknown" | "Invalid";

export type Coverage = "Full" | "Partial" | "Unknown" | "Unsupported";

/** A parsed form or a result. It never changes; whatever computes gives a new one. Made by the functions below. */
export class Expression {
  private constructor();
  /** Parses without evaluating. */
  static parse(source: string, dialect: Dialect): Expression;

  /**
   * How sure the result is: "Exact", "Approximate", "Conditional"... "Unknown" before anything was evaluated.
   * "Exact" and "Full" mean that no step reported doubt. The result may still be unevaluated, or a machine number.
   * A status speaks of one call only: a session doesn't remember how sure the value was that it stored in a name.
   */
  readonly status: Status;
  /** How much of the question is answered: "Full", "Partial", "Unknown" or "Unsupported". */
  readonly coverage: Coverage;
  readonly dialect: "mathematica" | "matlab" | "simple-math";
  /** The domain that answered and its version, such as "LinearAlgebra@v1". */
  readonly provider: string | null;
  /** The number of the result that this one was made from. */
  readonly derivedFrom: number | null;
  readonly evidence: string[];
  readonly conditions: string[];
  readonly diagnostics: string[];

  evaluate(options?: EvaluateOptions | null): Expression;
  /** A simplified result is no surer than the result was, unless what had stayed unevaluated is resolved. */
  simplify(): Expression;
  /** The derivative. The variable must be a name. */
  d(variable: string): Expression;
  /** Parsed forms are compared as they were typed, results as they stand: 1.0 isn't 1, nor `a + b` `b + a`. */
  isEqual(other: Expression): boolean;
  /** The picture of a plot call, as an SVG document. */
  plotSvg(): string;
  /** The text in the expression's own dialect. */
  toString(): string;
  toWolfram(): string;
  toMatlab(): string;
}

/** A session that keeps its definitions from one call to the next. */
export class HostSession {
  constructor(dialect: Dialect);
  evaluateDefinition(source: string, options?: EvaluateOptions | null): void;
  /** Calls a function by name. The arguments are source text. */
  invoke(name: string, args: string[], options?: EvaluateOptions | null): Expression;
  /**
   * Gives a name the value of a JSON text without objects.
   * Whole numbers below 2^63 become exact integers, 5.0 too. All others become machine numbers.
   */
  bindJson(name: string, json: string): void;
  clearDefinitions(): void;
  /** The value of an expression of any session as JSON text. Fractions and integers beyond 64 bits are rounded to doubles. */
  termToJson(expression: Expression): string;
}

/** The module's version. */
export function version(): string;
/** Evaluates source text in a session of its own. */
export function evaluate(source: string, dialect: Dialect, options?: EvaluateOptions | null): Expression;
/** Evaluates and simplifies. */
export function simplify(source: string, dialect: Dialect): Expression;
/** The derivative of the source text by a variable, which must be a name. */
export function d(source: string, variable: string, dialect: Dialect): Expression;
/** Parses without evaluating. */
export function expression(source: string, dialect: Dialect): Expression;
/** The picture of a plot call, as an SVG document. */
export function plotSvg(source: string, dialect: Dialect): string;
/** Answers a notebook's cells until it is told to stop; blocks the thread. */
export function runJupyterKernel(connectionFile: string): void;
