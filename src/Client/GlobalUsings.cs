global using Nuvra.Engine;
