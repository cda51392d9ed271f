/** Something outside the program keeps the server from starting. Its message is all that the terminal needs to show. */
export class Obstacle extends Error {}
